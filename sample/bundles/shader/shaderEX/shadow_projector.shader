# The shadow that a projector throws. Where _ShadowTex is white, shifted by the two offsets, it
# multiplies by _Color; _FalloffTex, from left to right, is its strength from near to far.
shader "V/ModelEffect/ProjectorMultiply"
property _ShadowTex texture black
property _FalloffTex texture white
property _Color color 0.5 0.5 0.5 1
property _OffsetX float 0
property _OffsetY float 0
blend destination_color zero zero one
depth_write off

pass
include "shadow/caster.inc"
both
    varying vec3 in_box;
end
vertex
    uniform mat4 _Projector;
    uniform float _OffsetX, _OffsetY;
    void main() {
        vec4 point = vec4(caster_point(), 1.0);
        in_box = (_Projector * point).xyz + vec3(_OffsetX, _OffsetY, 0.0);
        gl_Position = _ViewProjection * point;
    }
end
fragment
    uniform sampler2D _ShadowTex, _FalloffTex;
    uniform vec4 _Color;
    void main() {
        float shadow = texture(_ShadowTex, in_box.xy).r * texture(_FalloffTex, vec2(in_box.z, 0.5)).a;
        if (clamp(in_box, 0.0, 1.0) != in_box) discard;
        color_out = vec4(mix(vec3(1.0), _Color.rgb, shadow), 1.0);
    }
end
