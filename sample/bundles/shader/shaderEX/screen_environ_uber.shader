# The last pass of an `EnvironCtrl`: bloom, light shafts and the colour table, at once.
shader "V/Environ/Uber"
include "screen/finish.inc"

pass
keywords _BLOOM _LIGHT_SHAFT _GAMMACORRECT_ON _COLORGRADING
fragment
    void main() {
        vec4 source = texture(_MainTex, place);
        vec3 color = source.rgb;
    #ifdef _BLOOM
        color += bloom();
    #endif
    #ifdef _LIGHT_SHAFT
        color = with_shafts(color);
    #endif
    #ifdef _GAMMACORRECT_ON
        color = to_srgb(max(color, 0.0));
    #endif
    #ifdef _COLORGRADING
        color = graded(clamp(color, 0.0, 1.0));
    #endif
        color_out = vec4(color, min(source.a, 1.0));
    }
end
