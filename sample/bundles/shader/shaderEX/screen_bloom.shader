# The bloom's pyramid: down from what is bright, and up again while adding each level.
shader "V/ScreenEffect/Bloom"
property _MainTex texture black
property _BloomTex texture black
property _Threshold vector 0 0 0 0    # the threshold, less the knee, twice the knee, 1/4 by the knee
property _SampleScale float 1
include "screen/pass.inc"

pass "Prefilter"
fragment
    uniform vec4 _Threshold;
    void main() {
        vec3 color = clamp(box(_MainTex, 1.0).rgb, 0.0, 1000.0);  // so that no sum overflows
        float light = brightest(color);
        float soft = clamp(light - _Threshold.y, 0.0, _Threshold.z);
        float above = max(soft * soft * _Threshold.w, light - _Threshold.x);
        color_out = vec4(color * above / max(light, 0.0001), 1.0);
    }
end

pass "Down"
fragment
    void main() { color_out = box(_MainTex, 1.0); }
end

pass "Up"
fragment
    uniform sampler2D _BloomTex;
    uniform float _SampleScale;
    void main() { color_out = box(_MainTex, _SampleScale * 0.5) + texture(_BloomTex, place); }
end

# Bright taps count for less, so that a single moving spark doesn't make its glow flicker.
pass "SteadyDown"
fragment
    vec4 weighed(float x, float y) {
        vec3 color = texture(_MainTex, place + vec2(x, y) * texel_of(_MainTex)).rgb;
        return vec4(color, 1.0) / (1.0 + brightest(color));
    }
    void main() {
        vec4 sum = weighed(1.0, 1.0) + weighed(-1.0, 1.0) + weighed(1.0, -1.0) + weighed(-1.0, -1.0);
        color_out = sum / sum.a;
    }
end
