# A polished floor, or with a _Reflectivity of 1 a looking glass. Its object has a VReflection.
shader "Scene/Mirror"
property _MainTex texture white
property _Color color 1 1 1 1
property _Reflectivity float 0.5
property _ReflectionTex texture black
tag RenderType Opaque

pass
include "reflecting.inc"
fragment
    void main() {
        vec3 up = normalize(facing);
        vec3 mirrored = reflection(vec2(0.0)).rgb;
        color_out = vec4(fogged(mix(own_color(up), mirrored, reflected_share(up))), 1.0);
    }
end
