# The stack's copy of the camera's picture.
shader "Hidden/ScreenStack/CopyStd"
property _MainTex texture black
include "screen/pass.inc"

pass "Copy"
fragment
    void main() { color_out = texture(_MainTex, place); }
end

# One pixel that is no finite number would spread over the whole bloom.
pass "Finite"
fragment
    void main() {
        vec4 color = texture(_MainTex, place);
        // By its bits: drivers may assume that isnan is never true.
        uvec4 exponent = floatBitsToUint(color) & 0x7f800000u;
        color_out = any(equal(exponent, uvec4(0x7f800000u))) ? vec4(0.0, 0.0, 0.0, 1.0) : color;
    }
end
