# Letters over a black copy of themselves, which lies so many units to the right and below.
shader "Unlit/Text shadow"
property _ShadowOffset float 1
include "text.inc"

pass "Shadow"
vertex
    uniform float _ShadowOffset;
    void main() {
        vec3 offset = to_world_direction(vec3(_ShadowOffset, -_ShadowOffset, 0.0));
        gl_Position = text_vertex() + _ViewProjection * vec4(offset, 0.0);
    }
end
fragment
    void main() { color_out = vec4(0.0, 0.0, 0.0, letter().a); }
end

include "text_pass.inc"
