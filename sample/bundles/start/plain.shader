# One colour, whatever the light.
shader "Sample/Plain"
property _Color color 1 1 1 1

pass
vertex
    void main() { gl_Position = to_clip(position); }
end
fragment
    uniform vec4 _Color;
    void main() { color_out = _Color; }
end
