# Level water with small waves. Its object has a FadeOutPlanarReflection; where that shows nothing,
# the water mirrors _SkyTint.
#
# Where its vertices' alpha falls to 0, it is shallow: it gets clear and _Shallow, and foam laps at
# the shore. The farther off, the more it gives way to the sky: so the horizon has no seam.
shader "Scene/Water"
property _MainTex texture white
property _Color color 0.07 0.3 0.42 1
property _Shallow color 0.22 0.66 0.62 1
property _SkyTint color 0.5 0.68 0.85 1
property _Reflectivity float 0.6
property _Waves float 0.02
property _ReflectionTex texture clear
tag Queue AlphaTest
tag RenderType Opaque
blend source_alpha one_minus_source_alpha

pass
include "reflecting.inc"
fragment
    uniform vec4 _SkyTint, _Shallow;
    uniform float _Waves;

    vec2 wave(vec2 way, float speed) {
        return normalize(way) * cos(dot(lit_place.xz, way) + _Time.y * speed);
    }
    // A seam at the shore, and a line that comes and goes before it.
    float foam(vec2 slope) {
        float ragged = cover + 0.005 * (slope.x + slope.y);
        float tide = 0.083 + 0.03 * sin(_Time.y * 0.7 + dot(lit_place.xz, vec2(0.21, 0.16)));
        float line = 0.4 * (1.0 - smoothstep(0.0, 0.027, abs(ragged - tide)));
        return max(line, 0.7 * (1.0 - smoothstep(0.0, 0.041, ragged))) * step(cover, 0.99);
    }
    void main() {
        vec2 slope = wave(vec2(2.1, 3.7), 1.3) + wave(vec2(-5.3, 4.1), 1.9) + wave(vec2(1.7, -9.1), 2.3);
        float white = foam(slope);
        slope *= _Waves / (1.0 + 0.01 * on_screen.w * on_screen.w);  // far off they would flicker
        vec3 up = normalize(vec3(-slope.x, 1.0, -slope.y));

        vec3 light = light_on(up);
        vec4 things = reflection(slope * 1.5);
        vec3 sky = surface_color(_SkyTint.rgb) * min(light, 1.0);
        if (scene_has_values()) sky = mix(sky, surface_color(_GlobalFogColor.rgb), 0.6);
        vec3 own = texture(_MainTex, place).rgb * mix(_Shallow.rgb, _Color.rgb, smoothstep(0.1, 0.9, cover));
        vec3 color = mix(surface_color(own) * light, things.rgb + sky * (1.0 - things.a), reflected_share(up));

        vec3 halfway = normalize(main_light_direction() + normalize(_CameraPosition.xyz - lit_place));
        float gleam = max(dot(up, halfway), 0.0);
        color += main_light_color() * (pow(gleam, 400.0) + 0.25 * pow(gleam, 60.0));
        color = mix(color, light * 0.95, white);
        float deep = max(smoothstep(0.0, 0.45, cover), white);
        float away = log2(max(distance(lit_place.xz, _CameraPosition.xz), 1.0));
        color_out = vec4(fogged(color), deep * (1.0 - smoothstep(6.5, 9.6, away)));
    }
end
