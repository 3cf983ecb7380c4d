shader "V/ScreenEffect/GrayScreen_Effect_Shader"
property _MainTex texture black
property _GrayPercent float 1
include "screen/pass.inc"

pass
fragment
    uniform float _GrayPercent;
    void main() {
        vec4 color = texture(_MainTex, place);
        float gray = dot(color.rgb, vec3(0.299, 0.587, 0.114));
        color_out = vec4(mix(color.rgb, vec3(gray), clamp(_GrayPercent, 0.0, 1.0)), color.a);
    }
end
