# Light shafts: what is bright in the sky around the light, drawn out away from it.
shader "V/Environ/LightShafts"
property _MainTex texture black
property _SunPosition vector 0.5 0.5 0 10    # in the picture, its distance, how far it reaches
property _SunThreshold color 1 1 1 1
include "screen/pass.inc"
fragment
    uniform vec4 _SunPosition, _SunThreshold, _BlurRadius4;
end

# Only holds the place: the stack counts on the numbers of the other two.
pass "Copy"
fragment
    void main() { color_out = texture(_MainTex, place); }
end

# The nearer to the light, the less it counts, and beyond it nothing does: or long shafts would make the
# whole picture as bright.
pass "RadialBlur"
fragment
    const int kTaps = 6;
    void main() {
        vec2 way = _SunPosition.xy - place;
        vec4 sum = vec4(0.0);
        for (int i = 0; i < kTaps; ++i) {
            float share = _BlurRadius4.x * float(i);
            sum += texture(_MainTex, place + way * share) * clamp((1.0 - share) / 0.3, 0.0, 1.0);
        }
        color_out = sum / float(kTaps);
    }
end

pass "Brightness"
fragment
    uniform sampler2D _LightShaftDepth;
    void main() {
        bool is_sky = texture(_LightShaftDepth, place).r >= 1.0;
        vec3 above = max(texture(_MainTex, place).rgb - _SunThreshold.rgb, 0.0);
        float nearness = clamp(_SunPosition.w - distance(place, _SunPosition.xy), 0.0, 1.0);
        color_out = vec4(vec3(above.r + above.g + above.b) * nearness * float(is_sky), 1.0);
    }
end
