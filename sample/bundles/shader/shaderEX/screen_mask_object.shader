# In place of a thing's own shader: its shape, into the mask of the distortion.
shader "V/ScreenEffect/MaskObj"

pass
cull off
vertex
    void main() { gl_Position = to_clip(position); }
end
fragment
    void main() { color_out = vec4(1.0); }
end
