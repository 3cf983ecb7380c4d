# A curtain of light in an arch of radius 1 that springs at the height 2, as its coordinates have it.
shader "Scene/Veil"
property _Color color 0.45 0.8 1.25 1
tag Queue Transparent
blend source_alpha one
cull off
depth_write off

pass
both
    varying vec2 place;
end
vertex
    void main() { place = uv.xy; gl_Position = to_clip(position); }
end
fragment
    uniform vec4 _Color;
    void main() {
        float from_edge = 1.0 - length(vec2(place.x, max(place.y - 2.0, 0.0)));
        if (from_edge < 0.0) discard;
        float fold = sin(place.x * 9.0 + sin(place.y * 2.0 - _Time.y) * 1.5);
        float ripple = sin((place.y + 0.12 * fold) * 14.0 - _Time.y * 2.6);
        float light = 0.3 + 0.12 * fold + 0.1 * ripple + 1.1 * pow(1.0 - from_edge, 6.0);
        color_out = vec4(_Color.rgb, light);
    }
end
