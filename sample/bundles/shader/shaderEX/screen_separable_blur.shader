# offsets: from one tap to the next, in shares of the picture.
shader "Hidden/SeparableBlurPlus"
property _MainTex texture black
property offsets vector 0 0 0 0
include "screen/pass.inc"
include "screen/seven_taps.inc"

pass
fragment
    uniform vec4 offsets;
    void main() { color_out = seven_taps(offsets.xy); }
end
