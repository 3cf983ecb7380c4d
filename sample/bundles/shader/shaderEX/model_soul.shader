# A figure of nothing but light in its _Color: faint in the middle, and bright at its edges.
shader "K5/ModelEffect/SoulModel"
property _MainTex texture white
property _Color color 1 1 1 1
property _intensity float 1
define SEE_THROUGH
define RESTYLED
tag Queue Transparent

fragment
    vec4 restyled(vec4 lit, vec4 soul, vec3 up, vec3 eye) {
        float edge = 1.0 - abs(dot(up, eye));
        return vec4(soul.rgb * (0.9 + edge) + lit.rgb * 0.25, soul.a * min(0.55 + edge, 1.0));
    }
end
include "model/see_through.inc"
