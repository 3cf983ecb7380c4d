# Shifts the picture by a drifting noise, as far as the mask's alpha says.
shader "V/ScreenEffect/MaskScreenDistortionEffect"
property _MainTex texture black
property _NoiseTex texture gray
property _MaskTex texture clear
property _DistortTimeFactor float 0.15
property _DistortStrength float 0.01
include "screen/pass.inc"

pass
fragment
    uniform sampler2D _NoiseTex, _MaskTex;
    uniform float _DistortTimeFactor, _DistortStrength;
    void main() {
        float drift = fract(_Time.y * _DistortTimeFactor);
        vec2 noise = vec2(texture(_NoiseTex, place - vec2(0.0, drift)).r,
                          texture(_NoiseTex, place.yx + vec2(-drift, 0.37)).r) * 2.0 - 1.0;
        color_out = texture(_MainTex, place + noise * _DistortStrength * texture(_MaskTex, place).a);
    }
end
