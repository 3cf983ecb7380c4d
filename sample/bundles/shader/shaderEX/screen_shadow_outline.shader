# Draws a line along the dark side of each border between light and shadow.
shader "Hidden/V/Scene/ShadowOutLine"
property _MainTex texture black
include "screen/pass.inc"

pass
fragment
    void main() {
        vec4 color = texture(_MainTex, place);
        float around = brightest(box(_MainTex, 1.0).rgb);
        float edge = smoothstep(0.05, 0.25, (around - brightest(color.rgb)) / max(around, 0.1));
        color_out = vec4(color.rgb * (1.0 - 0.85 * edge), color.a);
    }
end
