# One iteration of a gaussian blur is both passes in turn. _BlurSpread is the texels between taps.
shader "V/ScreenEffect/GaussianBlur"
property _MainTex texture black
property _BlurSpread float 1
include "screen/pass.inc"
fragment
    uniform float _BlurSpread;
    vec4 pair(vec2 away) { return texture(_MainTex, place + away) + texture(_MainTex, place - away); }
    vec4 blur(vec2 direction) {
        vec2 away = direction * texel_of(_MainTex) * _BlurSpread;
        return 0.4026 * texture(_MainTex, place) + 0.2442 * pair(away) + 0.0545 * pair(2.0 * away);
    }
end

pass "Vertical"
fragment
    void main() { color_out = blur(vec2(0.0, 1.0)); }
end

pass "Horizontal"
fragment
    void main() { color_out = blur(vec2(1.0, 0.0)); }
end
