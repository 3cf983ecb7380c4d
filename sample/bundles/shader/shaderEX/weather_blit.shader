# Lays a picture over the target, whose alpha stays. The picture was drawn into an empty target, so
# its colours are already multiplied by their alpha.
shader "FullSreen/BlitRGBOnly"
property _MainTex texture clear
include "screen/pass.inc"

pass
blend one one_minus_source_alpha
color_mask 14
fragment
    void main() { color_out = texture(_MainTex, place); }
end
