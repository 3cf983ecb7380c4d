# Flakes and streaks of snow, which fade right before the eye.
shader "Weather/SnowPiece"
property _MainTex texture white
property _ModulateColor color 1 1 1 1
tag Queue Transparent
blend source_alpha one_minus_source_alpha one one_minus_source_alpha
cull off
depth_write off

pass
both
    varying vec2 place;
    varying vec4 tint;
end
vertex
    uniform vec4 _ModulateColor;
    void main() {
        place = uv.xy;
        gl_Position = to_clip(position);
        tint = color * _ModulateColor * vec4(1.0, 1.0, 1.0, smoothstep(0.5, 3.0, gl_Position.w));
    }
end
fragment
    uniform sampler2D _MainTex;
    void main() { color_out = texture(_MainTex, place) * tint; }
end
