# Letters of the loading screen.
shader "Text"
property _MainTex texture white
property _Color color 1 1 1 1
tag Queue Transparent
blend source_alpha one_minus_source_alpha
cull off
depth_write off

pass
both
    varying vec2 place;
    varying vec4 tint;
end
vertex
    uniform vec4 _Color;
    void main() { place = uv.xy; tint = color * _Color; gl_Position = to_clip(position); }
end
fragment
    uniform sampler2D _MainTex;
    void main() { color_out = vec4(tint.rgb, tint.a * texture(_MainTex, place).a); }
end
