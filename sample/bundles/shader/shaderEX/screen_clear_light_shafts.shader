# Darkens the edge of the light shafts' picture, which would be drawn out when the sun is beyond it.
shader "V/Environ/ClearLightShafts"
include "screen/pass.inc"

pass
fragment
    void main() { color_out = vec4(0.0); }
end
