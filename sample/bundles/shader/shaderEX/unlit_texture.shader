# _MainTex times _Color, without any light.
shader "V/Character/Unlit/Texture"
property _MainTex texture white
property _Color color 1 1 1 1
property _intensity float 1
tag RenderType Opaque

pass "Color"
include "flat_picture.inc"
