# Ground and props: matt things in the scene's light and fog, tinted by their vertices too.
shader "Sample/Lit"
property _MainTex texture white
property _Color color 1 1 1 1
tag RenderType Opaque

pass
include "scene/lighting.inc"
include "scene/ripples.inc"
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
    uniform vec4 _Color;
    void main() {
        vec3 surface = surface_color(texture(_MainTex, place).rgb * _Color.rgb * tone);
        color_out = vec4(fogged(surface * light_on(normalize(facing))), 1.0);
    }
end
