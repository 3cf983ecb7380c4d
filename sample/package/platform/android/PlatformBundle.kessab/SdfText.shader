# Letters that stay sharp at every size: the font's texture says how far each pixel is from their
# edge, one half on the edge itself.
shader "SdfText"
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
    void main() {
        float inside = texture(_MainTex, place).a - 0.5;
        float cover = clamp(inside / fwidth(inside) + 0.5, 0.0, 1.0);
        color_out = vec4(tint.rgb, tint.a * cover);
    }
end
