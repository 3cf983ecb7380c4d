# A tree that leans with the wind of a TreeWindManager, the more the higher above its mesh's origin.
# At the height of _Height, a wind of 1 moves it by _Give. With a _Height of 0, the second
# coordinates' u tells how high a vertex stands, from 0 to 1: such trees can be combined.
# It gives way where it would hide the hero.
shader "Scene/SpeedTree"
property _MainTex texture white
property _Color color 1 1 1 1
property _Height float 3
property _Give float 0.25
property WindSpeed vector 0 0 0 0
tag RenderType TransparentCutout
cull off

pass
include "scene/lighting.inc"
include "scene/snow.inc"
include "scene/gives_way.inc"
both
    varying vec2 place;
    varying vec3 facing, tone;
end
vertex
    uniform vec4 _MainTex_ST, WindSpeed;
    uniform float _Height, _Give;
    void main() {
        vec3 point = to_world(position);
        float up = _Height > 0.0 ? max(position.y, 0.0) / _Height : uv2.x;
        float flutter = 1.0 + 0.25 * sin(_Time.y * 2.3 + dot(point, vec3(1.1, 0.7, 0.9)));
        point.xz += WindSpeed.xy * _Give * up * up * flutter;

        place = uv.xy * _MainTex_ST.xy + _MainTex_ST.zw;
        tone = color.rgb;
        facing = to_world_direction(normal);
        place_in_light(point, facing);
        gl_Position = _ViewProjection * vec4(point, 1.0);
    }
end
fragment
    uniform sampler2D _MainTex;
    uniform vec4 _Color;
    void main() {
        vec4 texel = texture(_MainTex, place) * _Color;
        if (texel.a < 0.5) discard;
        give_way(lit_place);
        vec3 up = normalize(facing), painted = snowed(texel.rgb * tone, up, 1.0 - 0.5 * texel.g);
        color_out = vec4(fogged(surface_color(painted) * light_on(up)), 1.0);
    }
end
