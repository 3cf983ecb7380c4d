# Adds its light to what is behind it.
shader "Effects/Glow"
property _MainTex texture white
property _TintColor color 1 1 1 1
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
    uniform sampler2D _MainTex;
    uniform vec4 _TintColor;
    void main() { color_out = texture(_MainTex, place) * _TintColor; }
end
