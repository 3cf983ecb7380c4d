# A figure that is seen through, by the alpha of _Color. Its depth is drawn first, so that only its
# nearest surface shows, and not the limbs inside its coat.
shader "V/Character/ModelTransparent"
property _MainTex texture white
property _Color color 1 1 1 1
property _intensity float 1
define SEE_THROUGH
tag Queue Transparent

pass "Depth"
blend zero one
include "model/character.inc"

pass "Color"
blend source_alpha one_minus_source_alpha one one_minus_source_alpha
depth_write off
include "model/character.inc"
