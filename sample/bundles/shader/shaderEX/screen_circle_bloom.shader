# A round glow in three passes. _BloomDownScale is its reach, in texels of the first pass's result.
shader "Hidden/UE4MoblieBloom"
property _MainTex texture black
property _ColorBuffer texture black
property _BloomThreshold float 0.5
property _BloomDownScale float 7.2
property _PostprocessInput0Size vector 1 1 1 1
include "screen/pass.inc"
fragment
    uniform float _BloomThreshold, _BloomDownScale;
    uniform vec4 _PostprocessInput0Size;
    // The mean of a disc, by taps on a spiral.
    vec4 disc(sampler2D picture, float radius) {
        vec4 sum = vec4(0.0);
        for (float i = 0.0; i < 14.0; ++i) {
            vec2 away = vec2(cos(2.4 * i), sin(2.4 * i)) * sqrt(i / 13.0);
            sum += texture(picture, place + away * radius * _PostprocessInput0Size.zw);
        }
        return sum / 14.0;
    }
end

pass "BrightParts"
fragment
    void main() { color_out = max(box(_MainTex, 1.0) - _BloomThreshold, 0.0); }
end

pass "Spread"
fragment
    void main() { color_out = disc(_MainTex, 0.4 * _BloomDownScale); }
end

pass "Combine"
fragment
    uniform sampler2D _ColorBuffer;
    void main() { color_out = 0.3 * box(_MainTex, 0.5) + disc(_ColorBuffer, 0.6 * _BloomDownScale); }
end
