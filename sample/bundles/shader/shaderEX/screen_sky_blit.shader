# Stretches the small picture of the sky over the camera's, before anything else is drawn.
shader "V/Environ/Blit"
property _MainTex texture black
include "screen/pass.inc"

pass
fragment
    void main() { color_out = texture(_MainTex, place); }
end
