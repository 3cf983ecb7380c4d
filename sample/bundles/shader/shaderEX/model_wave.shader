# A figure that is seen through, and wavers sideways by _WavePower units. _WaveFreq says how close
# the waves are, in radians for each unit of height.
shader "V/ModelEffect/ModelWave"
property _MainTex texture white
property _Color color 1 1 1 1
property _intensity float 1
property _WavePower float 0.1
property _WaveFreq float 10
define SEE_THROUGH
define DISPLACED
tag Queue Transparent

vertex
    uniform float _WavePower, _WaveFreq;
    vec3 displaced(vec3 point) {
        float sway = _WavePower * sin(to_world(point).y * _WaveFreq - _Time.y * 8.0);
        vec3 sideways = vec3(_View[0].x, _View[1].x, _View[2].x) * mat3(_ObjectToWorld);
        return point + sideways * sway / max(dot(sideways, sideways), 1e-8);
    }
end
include "model/see_through.inc"
