# Waves that run outward without end. Their phase turns by _DistanceFactor over a width of the
# picture and by _TimeFactor in a second. They are _TotalFactor hundredths of that width high, and
# die away towards the distance _WaveWidth.
shader "V/ScreenEffect/ScreenWave"
property _DistanceFactor float 60
property _TimeFactor float 10
property _TotalFactor float 1
property _WaveWidth float 1
include "screen/around_center.inc"

pass
fragment
    uniform float _DistanceFactor, _TimeFactor, _TotalFactor, _WaveWidth;
    void main() {
        float far = length(from_center());
        float left = 1.0 - smoothstep(0.0, max(_WaveWidth, 0.0001), far);
        color_out = pushed(0.01 * _TotalFactor * left * sin(far * _DistanceFactor - _Time.y * _TimeFactor));
    }
end
