# A figure that is seen through.
shader "V/Character/ModelTransparent"
property _MainTex texture white
property _Color color 1 1 1 1
property _intensity float 1
define SEE_THROUGH
tag Queue Transparent

include "model/see_through.inc"
