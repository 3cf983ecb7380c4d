# A figure before a light of _EColor, which reaches around it: not at all while _EmissionHandle is
# -0.5, and everywhere at 1. _Sharpen hardens the border.
shader "V/ModelEffect/BackEmission"
property _MainTex texture white
property _Color color 1 1 1 1
property _intensity float 1
property _EColor color 1 0 0 1
property _EmissionHandle float -0.5
property _Sharpen float 1
define RESTYLED
include "model/opaque.inc"

pass
fragment
    uniform vec4 _EColor;
    uniform float _EmissionHandle, _Sharpen;
    vec4 restyled(vec4 lit, vec4 tint, vec3 up, vec3 eye) {
        float reach = clamp((_EmissionHandle + 0.5 - abs(dot(up, eye))) * _Sharpen, 0.0, 1.0);
        return vec4(mix(lit.rgb, _EColor.rgb * 1.2 + lit.rgb * 0.25, reach * _EColor.a), lit.a);
    }
end
include "model/character.inc"
