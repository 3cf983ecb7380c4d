# The light that a projector throws from above a model. It brightens what it falls on: _ShadowTex is
# its shape, and _FalloffTex, from left to right, its strength from the near plane to the far one.
shader "V/ModelEffect/ProjectorLight"
property _ShadowTex texture white
property _FalloffTex texture white
property _Color color 1 1 1 1
property _intensity float 1
blend destination_color one zero one
depth_write off

pass
include "model/baked_skinning.inc"
both
    varying vec3 in_box;
end
vertex
    uniform mat4 _Projector;
    void main() {
        vec3 point = position, outward = normal;
        bend_baked(point, outward);
        in_box = (_Projector * vec4(to_world(point), 1.0)).xyz;
        gl_Position = to_clip(point);
    }
end
fragment
    uniform sampler2D _ShadowTex, _FalloffTex;
    uniform vec4 _Color;
    uniform float _intensity;
    void main() {
        vec4 light = texture(_ShadowTex, in_box.xy) * texture(_FalloffTex, vec2(in_box.z, 0.5));
        if (clamp(in_box, 0.0, 1.0) != in_box) discard;
        color_out = vec4(light.rgb * light.a * _Color.rgb * _intensity, 1.0);
    }
end
