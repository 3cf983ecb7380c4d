# Adds the same red for every fragment, seen or hidden: how red a pixel is says how often it is drawn.
# Cameras draw everything with it in place of its own shader.
shader "V/Util/CalOverDraw"

pass
blend one one
depth_test always
depth_write off
vertex
    void main() { gl_Position = to_clip(position); }
end
fragment
    uniform float overBaseValue;
    void main() { color_out = vec4(overBaseValue, 0.0, 0.0, 0.0); }
end
