# The picture goes where the mask is bright first.
shader "V/Transition/Mask"
property _MaskTex texture gray
property _Color color 1 1 1 1
include "screen/transition.inc"

pass
fragment
    uniform sampler2D _MaskTex;
    uniform vec4 _Color;
    void main() {
        const float soft = 0.15;
        float goes_at = (1.0 - texture(_MaskTex, place).r) * (1.0 - soft);
        float left = 1.0 - smoothstep(goes_at, goes_at + soft, _Progress);
        color_out = vec4(texture(_MainTex, place).rgb, left) * _Color;
    }
end
