# Ground and props in the scene's light and fog, tinted by their vertices too: matt, polished by
# _Shine, glowing at night.
shader "Sample/Lit"
property _MainTex texture white
property _Color color 1 1 1 1
property _Shine float 0
property _NightGlow color 0 0 0 1
tag RenderType Opaque

pass
include "scene/lighting.inc"
both
    varying vec2 place;
    varying vec3 facing, tone;
end
vertex
    uniform vec4 _MainTex_ST;
    void main() {
        place = uv.xy * _MainTex_ST.xy + _MainTex_ST.zw;
        tone = color.rgb;
        facing = to_world_direction(normal);
        place_in_light(to_world(position), facing);
        gl_Position = to_clip(position);
    }
end
fragment
    uniform sampler2D _MainTex;
    uniform vec4 _Color, _NightGlow;
    uniform float _Shine;
    void main() {
        vec3 up = normalize(facing), painted = texture(_MainTex, place).rgb * tone;
        vec3 lit = surface_color(painted * _Color.rgb) * light_on(up) + at_night(painted * _NightGlow.rgb);
        color_out = vec4(fogged(lit + _Shine * shine(up)), 1.0);
    }
end
