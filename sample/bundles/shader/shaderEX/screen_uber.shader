# The stack's last pass: all that is switched on, at once.
shader "V/ScreenEffect/Uber"
property _ChromaticAberration_SpectralLut texture white
property _ChromaticAberration_Amount float 0
property _Vignette_Mode float 0              # 1: by the mask
property _Vignette_Color color 0 0 0 1
property _Vignette_Center vector 0.5 0.5 0 0
property _Vignette_Settings vector 0 1 1 0   # intensity, smoothness, roundness, 1 for a circle
property _Vignette_Mask texture white
property _Vignette_Opacity float 1
property _Fading_Color color 0 0 0 1
property _Fading_Progress float 0
include "screen/finish.inc"

pass
keywords CHROMATIC_ABERRATION BLOOM _LIGHT_SHAFT VIGNETTE _GAMMACORRECT_ON COLORGRADING COLOR_FADING
fragment
    uniform sampler2D _ChromaticAberration_SpectralLut, _Vignette_Mask;
    uniform vec4 _Fading_Color;
    uniform vec4 _Vignette_Color, _Vignette_Center, _Vignette_Settings;
    uniform float _ChromaticAberration_Amount, _Vignette_Mode, _Vignette_Opacity, _Fading_Progress;

    // Each third of the spectrum is seen a little nearer to the middle, the more the farther out.
    vec4 split_colors() {
        vec2 outward = place * 2.0 - 1.0;
        vec2 shift = outward * dot(outward, outward) * _ChromaticAberration_Amount / 3.0;
        vec4 sum = vec4(0.0), weights = vec4(0.0001);
        for (float i = 0.0; i < 3.0; ++i) {
            vec2 band = vec2((i + 0.5) / 3.0, 0.5);
            vec4 weight = vec4(texture(_ChromaticAberration_SpectralLut, band).rgb, 1.0);
            sum += texture(_MainTex, place - shift * i) * weight;
            weights += weight;
        }
        return sum / weights;
    }

    // How much of the picture stays here.
    float vignette() {
        if (_Vignette_Mode > 0.5) {
            vec4 mask = texture(_Vignette_Mask, place);
            return mix(1.0, mask.r * mask.a, _Vignette_Opacity);
        }
        vec2 away = abs(place - _Vignette_Center.xy) * _Vignette_Settings.x;
        away.x *= mix(1.0, _ScreenSize.x * _ScreenSize.w, _Vignette_Settings.w);
        // A roundness of 1 gives an ellipse; less comes nearer to the picture's own shape.
        float power = 2.0 / clamp(_Vignette_Settings.z, 0.1, 1.0);
        vec2 parts = pow(clamp(away, 0.0001, 1.0), vec2(power));
        float squared = pow(parts.x + parts.y, 2.0 / power);
        return pow(max(1.0 - squared, 0.0001), _Vignette_Settings.y);
    }

    void main() {
    #ifdef CHROMATIC_ABERRATION
        vec4 source = split_colors();
    #else
        vec4 source = texture(_MainTex, place);
    #endif
        vec3 color = source.rgb;
    #ifdef BLOOM
        color += bloom();
    #endif
    #ifdef _LIGHT_SHAFT
        color = with_shafts(color);
    #endif
    #ifdef VIGNETTE
        color *= mix(_Vignette_Color.rgb, vec3(1.0), vignette());
    #endif
    #ifdef _GAMMACORRECT_ON
        color = to_srgb(max(color, 0.0));
    #endif
    #ifdef COLORGRADING
        color = graded(clamp(color, 0.0, 1.0));
    #endif
    #ifdef COLOR_FADING
        color = mix(min(color, 1.0), _Fading_Color.rgb, clamp(_Fading_Progress, 0.0, 1.0));
    #endif
        color_out = vec4(color, source.a);
    }
end
