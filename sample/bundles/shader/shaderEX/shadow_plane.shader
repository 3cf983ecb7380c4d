# In place of a figure's own shader: flattened along _LightDirection onto the plane where y is 0 in
# the space of _World2Receiver. The stencil lets each pixel darken once.
shader "V/ModelEffect/ScenePlaneShadow"

pass
blend source_alpha one_minus_source_alpha zero one
cull off
depth_write off
depth_offset -1 -1
stencil 1
stencil_test not_equal
stencil_pass replace
include "shadow/caster.inc"
vertex
    uniform mat4 _World2Receiver;
    uniform vec4 _LightDirection;
    void main() {
        vec4 plane = transpose(_World2Receiver)[1];
        plane /= max(length(plane.xyz), 1e-6);
        vec3 point = caster_point(), light = _LightDirection.xyz;
        float slope = dot(plane.xyz, light), height = dot(plane, vec4(point, 1.0)) - 0.01;
        point -= light * height / (abs(slope) > 0.01 ? slope : 0.01);
        gl_Position = _ViewProjection * vec4(point, 1.0);
    }
end
fragment
    uniform vec4 _ShadowColor;
    void main() { color_out = _ShadowColor; }
end
