# A figure that is seen through, by the alpha of _Color. Its depth is drawn first, so that only its
# nearest surface shows, and not the limbs inside its coat.
shader "V/Character/ModelTransparent"
property _MainTex texture white
property _Color color 1 1 1 1
property _intensity float 1
property _AlphaSrcMode float 1
property _AlphaDstMode float 10
define SEE_THROUGH
tag Queue Transparent

pass "Depth"
blend zero one
include "model/character.inc"

pass "Color"
blend source_alpha one_minus_source_alpha [_AlphaSrcMode] [_AlphaDstMode]
depth_write off
include "model/character.inc"
