# Level water with small waves. Its object has a FadeOutPlanarReflection; where that shows nothing,
# the water mirrors _SkyTint.
shader "Scene/Water"
property _MainTex texture white
property _Color color 0.07 0.3 0.42 1
property _SkyTint color 0.5 0.68 0.85 1
property _Reflectivity float 0.6
property _Waves float 0.02
property _ReflectionTex texture clear
tag RenderType Opaque

pass
include "reflecting.inc"
fragment
    uniform vec4 _SkyTint;
    uniform float _Waves;

    vec2 wave(vec2 way, float speed) {
        return normalize(way) * cos(dot(lit_place.xz, way) + _Time.y * speed);
    }
    void main() {
        vec2 slope = wave(vec2(2.1, 3.7), 1.3) + wave(vec2(-5.3, 4.1), 1.9) + wave(vec2(1.7, -9.1), 2.3);
        slope *= _Waves / (1.0 + 0.01 * on_screen.w * on_screen.w);  // far off they would flicker
        vec3 up = normalize(vec3(-slope.x, 1.0, -slope.y));

        vec4 things = reflection(slope * 1.5);
        vec3 sky = surface_color(_SkyTint.rgb) * min(light_on(vec3(0.0, 1.0, 0.0)), 1.0);
        vec3 color = mix(own_color(up), things.rgb + sky * (1.0 - things.a), reflected_share(up));

        vec3 halfway = normalize(main_light_direction() + normalize(_CameraPosition.xyz - lit_place));
        color += main_light_color() * pow(max(dot(up, halfway), 0.0), 400.0);
        color_out = vec4(fogged(color), 1.0);
    }
end
