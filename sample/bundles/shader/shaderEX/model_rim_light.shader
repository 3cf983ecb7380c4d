# A figure whose edges glow. The greater _RimPower, the thinner the glow.
shader "V/ModelEffect/RimLight"
property _MainTex texture white
property _Color color 1 1 1 1
property _intensity float 1
property _RimColor color 0 0 0 1
property _RimPower float 1
define RESTYLED
include "model/opaque.inc"

pass
fragment
    uniform vec4 _RimColor;
    uniform float _RimPower;
    vec4 restyled(vec4 lit, vec4 tint, vec3 up, vec3 eye) {
        float edge = max(1.0 - abs(dot(up, eye)), 0.001);
        return lit + vec4(_RimColor.rgb * 2.0 * pow(edge, max(_RimPower, 0.0)), 0.0);
    }
end
include "model/character.inc"
