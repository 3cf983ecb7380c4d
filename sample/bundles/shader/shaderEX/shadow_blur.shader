# Blurs along _Parameter, to either side: in shares of the picture, or with _InTexels in texels.
shader "V/ModelEffect/AvatarShadowBlur"
property _MainTex texture black
property _Parameter vector 0 0 0 0
property _InTexels float 0
include "screen/pass.inc"
include "screen/seven_taps.inc"

pass
fragment
    uniform vec4 _Parameter;
    uniform float _InTexels;
    void main() {
        color_out = seven_taps(_Parameter.xy * mix(vec2(1.0), texel_of(_MainTex), _InTexels) / 3.0);
    }
end
