# Pictures of the loading screen.
shader "Transparent Colored"
property _MainTex texture white
property _Color color 1 1 1 1
tag Queue Transparent
blend source_alpha one_minus_source_alpha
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
    uniform sampler2D _MainTex;
    uniform vec4 _Color;
    void main() { color_out = texture(_MainTex, place) * _Color; }
end
