# _MainTex times _Color, without any light, over what is behind it.
shader "V/Character/Unlit/Transparent"
property _MainTex texture white
property _Color color 1 1 1 1
property _intensity float 1
tag Queue Transparent
tag RenderType Transparent

pass "Color"
blend source_alpha one_minus_source_alpha one one_minus_source_alpha
depth_write off
include "flat_picture.inc"
