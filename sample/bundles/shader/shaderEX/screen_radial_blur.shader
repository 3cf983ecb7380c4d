# Streaks from the middle of the picture outward. The middle itself stays sharp.
shader "V/ScreenEffect/MotionBlurScreen_Effect_Shader"
property _MainTex texture black
property _BlurTex texture black
property _SampleDist float 0.26
property _SampleStrength float 2.94
include "screen/pass.inc"

pass "Streaks"
fragment
    uniform float _SampleDist;
    void main() {
        vec2 reach = (0.5 - place) * _SampleDist;
        vec4 sum = vec4(0.0);
        for (int i = 0; i < 12; ++i) sum += texture(_MainTex, place + reach * (float(i) / 11.0 - 0.25));
        color_out = sum / 12.0;
    }
end

pass "Combine"
fragment
    uniform sampler2D _BlurTex;
    uniform float _SampleStrength;
    void main() {
        float share = clamp(distance(place, vec2(0.5)) * _SampleStrength, 0.0, 1.0);
        color_out = mix(texture(_MainTex, place), texture(_BlurTex, place), share);
    }
end
