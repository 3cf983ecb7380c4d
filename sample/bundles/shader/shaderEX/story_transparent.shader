# A story's figure that fades by the alpha of _Color. Its depth is drawn first, so that only its
# nearest surface shows.
shader "K5/Character/Unlit/Transparent"
property _MainTex texture white
property _Color color 1 1 1 1
property _intensity float 1
tag Queue Transparent

pass "Depth"
blend zero one
include "flat_picture.inc"

pass "Color"
blend source_alpha one_minus_source_alpha one one_minus_source_alpha
depth_write off
include "flat_picture.inc"
