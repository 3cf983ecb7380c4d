# Adds some red, but where the stencil works only once for each pixel.
shader "V/Util/CheckSupportStencil"
property _StencilBaseValue float 0.05

pass
blend one one
depth_test always
depth_write off
stencil 1
stencil_test not_equal
stencil_pass replace
vertex
    void main() { gl_Position = to_clip(position); }
end
fragment
    uniform float _StencilBaseValue;
    void main() { color_out = vec4(_StencilBaseValue, 0.0, 0.0, 0.0); }
end
