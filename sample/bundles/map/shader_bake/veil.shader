# A curtain of light in an arch of radius 1 that springs at the height 2, as its coordinates have it.
# Behind its bright rim, streaks turn towards the middle of a night with stars.
shader "Scene/Veil"
property _Color color 0.45 0.8 1.25 1
property _Night color 0.07 0.05 0.24 1
tag Queue Transparent
blend source_alpha one_minus_source_alpha
cull off
depth_write off

pass
include "scene/gives_way.inc"
both
    varying vec2 place;
    varying vec3 in_the_world;
end
vertex
    void main() {
        place = uv.xy;
        in_the_world = to_world(position);
        gl_Position = to_clip(position);
    }
end
fragment
    uniform vec4 _Color, _Night;

    float star(vec2 at) {
        vec2 cell = floor(at);
        float chance = fract(sin(dot(cell, vec2(12.99, 78.23))) * 43758.5);
        float away = length(fract(at) - 0.5 + 0.3 * sin(chance * vec2(40.0, 70.0)));
        return step(0.6, chance) * smoothstep(0.12, 0.0, away) * (0.6 + 0.4 * sin(_Time.y * 3.0 + chance * 40.0));
    }
    void main() {
        float from_edge = 1.0 - length(vec2(place.x, max(place.y - 2.0, 0.0)));
        if (from_edge < 0.0) discard;
        vec2 at = vec2(place.x, (place.y - 1.5) * 0.7);  // from its middle
        float far = length(at), turn = atan(at.y, at.x);
        float drawn = turn * 2.0 + 5.0 * far + _Time.y * 0.8;
        float streak = 0.5 + 0.3 * sin(drawn) + 0.2 * sin(2.0 * drawn + 1.5 * sin(turn - _Time.y * 0.5));
        float light = streak * streak * smoothstep(0.1, 0.9, far) * 0.8 + 1.3 * pow(1.0 - from_edge, 6.0);
        vec3 sky = _Night.rgb + star(at * 9.0) * (1.0 - streak);
        color_out = vec4(sky + _Color.rgb * light, 0.94 * what_stays(in_the_world));
    }
end
