# The picture fades under ripples from its middle. Their phase turns by _Amplitude over a width of
# the picture, and by _Speed over the whole transition.
shader "V/Transition/Ripple"
property _Speed float 50
property _Amplitude float 100
include "screen/transition.inc"

pass
fragment
    uniform float _Speed, _Amplitude;
    void main() {
        float progress = clamp(_Progress, 0.0, 1.0);
        vec2 away = place - 0.5;
        float far = length(away * vec2(1.0, _ScreenSize.y / _ScreenSize.x));
        float swell = 0.03 * progress * sin(far * _Amplitude - progress * _Speed);
        color_out = vec4(texture(_MainTex, place + away / max(far, 0.02) * swell).rgb,
                         1.0 - smoothstep(0.2, 1.0, progress));
    }
end
