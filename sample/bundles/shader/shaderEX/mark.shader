# A dot in a ring that breathes. From the moment _SetAt on, one more ring runs outward and fades.
shader "Sample/Mark"
property _Color color 1 1 1 1
property _SetAt float 0
tag Queue Transparent
blend source_alpha one_minus_source_alpha
depth_write off

pass
both
    varying vec2 place;
end
vertex
    void main() { place = uv.xy * 2.0 - 1.0; gl_Position = to_clip(position); }
end
fragment
    uniform vec4 _Color;
    uniform float _SetAt;
    float ring(float radius, float width) {
        return 1.0 - smoothstep(0.5 * width, width, abs(length(place) - radius));
    }
    void main() {
        float age = seconds_since(_SetAt), run = min(age / 0.6, 1.0);
        float cover = ring(0.0, 0.12) + ring(0.36 + 0.03 * sin(4.0 * age), 0.05) +
                      ring(0.9 * sqrt(run), 0.06) * (1.0 - run);
        color_out = vec4(_Color.rgb, min(cover, 1.0));
    }
end
