# Lays the glow in _MainTex over the picture in _ColorBuffer.
shader "Hidden/Blend"
property _MainTex texture black
property _ColorBuffer texture black
property _Intensity float 1
include "screen/pass.inc"
fragment
    uniform sampler2D _ColorBuffer;
    uniform float _Intensity;
    vec4 glow() { return vec4(texture(_MainTex, place).rgb * _Intensity, 0.0); }
end

pass "Screen"
fragment
    void main() {
        vec4 color = texture(_ColorBuffer, place);
        color_out = color + min(glow(), 1.0) * max(1.0 - color, 0.0);
    }
end

pass "Add"
fragment
    void main() { color_out = texture(_ColorBuffer, place) + glow(); }
end

pass "Shrink"
fragment
    void main() { color_out = box(_MainTex, 1.0); }
end
