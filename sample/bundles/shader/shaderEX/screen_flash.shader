# A texture over the whole screen.
shader "V/ScreenEffect/FlashScreen_Effect_Shader"
property _MainTex texture black
include "screen/pass.inc"

pass
fragment
    void main() { color_out = vec4(texture(_MainTex, place).rgb, 1.0); }
end
