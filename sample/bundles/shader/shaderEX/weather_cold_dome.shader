# Cold air all around the player, on a sphere: veils of blowing snow, behind things that are nearer,
# and flakes in front of everything. There are two layers of each, which drift at speeds of their own.
#
# The layers' texture and the mask have the veils in red and the flakes in green. Tiling and scrolling
# are (tiling u, tiling v, scrolling u, scrolling v); the sphere's v grows from the zenith downwards.
shader "Weather/ColdDome"
property _Layer0Tex texture black
property _Layer1Tex texture black
property _MaskTex texture white
property _SubUV vector 1 1 0 0
property _MaskUVScrolling vector 1 1 0 0
property _Layer0UVScolling vector 1 1 0 0
property _Layer1UVScolling vector 1 1 0 0
property _Layer0Color color 1 1 1 1
property _Layer1Color color 1 1 1 1
property _EffectColor color 1 1 1 1
tag Queue Transparent-10
blend source_alpha one_minus_source_alpha one one_minus_source_alpha
depth_write off
both
    varying vec2 in_mask, in_layer0, in_layer1;
end
vertex
    uniform vec4 _SubUV, _MaskUVScrolling, _Layer0UVScolling, _Layer1UVScolling;
    vec2 in_sphere() { return uv.xy * _SubUV.xy + _SubUV.zw; }
    vec2 drifted(vec4 way) { return in_sphere() * way.xy + fract(way.zw * _Time.y); }
    void place() {
        in_mask = drifted(_MaskUVScrolling);
        gl_Position = to_clip(position);
        gl_Position.z = min(gl_Position.z, gl_Position.w);  // also beyond the far plane
    }
end
fragment
    uniform sampler2D _Layer0Tex, _Layer1Tex, _MaskTex;
    uniform vec4 _Layer0Color, _Layer1Color, _EffectColor;
end

pass "Veils"
vertex
    void main() {
        place();
        in_layer0 = drifted(_Layer0UVScolling);
        in_layer1 = drifted(_Layer1UVScolling);
    }
end
fragment
    void main() {
        vec3 snow = texture(_Layer0Tex, in_layer0).r * _Layer0Color.rgb + texture(_Layer1Tex, in_layer1).r * _Layer1Color.rgb;
        float dense = min(dot(snow, vec3(1.0 / 3.0)), 1.0) * texture(_MaskTex, in_mask).r;
        color_out = vec4(_EffectColor.rgb, _EffectColor.a * dense);
    }
end

pass "Flakes"
depth_test always
vertex
    // Round ones, which move over the sphere as fast as the layer's veils.
    vec2 falling(vec4 way, float tiles) {
        vec2 repeats = vec2(2.0 * tiles, tiles);
        return in_sphere() * repeats + fract(way.zw / max(way.xy, 0.01) * repeats * _Time.y);
    }
    void main() {
        place();
        in_layer0 = falling(_Layer0UVScolling, 9.0);
        in_layer1 = falling(_Layer1UVScolling, 5.0);
    }
end
fragment
    void main() {
        vec3 far = texture(_Layer0Tex, in_layer0).g * _Layer0Color.rgb, near = texture(_Layer1Tex, in_layer1).g * _Layer1Color.rgb;
        float dense = min(dot(far + near, vec3(2.0 / 3.0)), 1.0) * texture(_MaskTex, in_mask).g;
        color_out = vec4(_EffectColor.rgb, min(_EffectColor.a * 1.6, 1.0) * dense);
    }
end
