# The painted ground of a battle: under all else that is transparent.
shader "V/Scene/SceneSpriteOrder5ForBattle"
property _MainTex texture white
property _Color color 1 1 1 1
property _intensity float 1
tag Queue Transparent-5

pass
blend source_alpha one_minus_source_alpha one one_minus_source_alpha
depth_write off
include "flat_picture.inc"
