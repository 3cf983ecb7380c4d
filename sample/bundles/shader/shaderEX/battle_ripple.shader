# The painted ground of a battle while a ring runs through it.
shader "V/Scene/RippleEffect"
property _MainTex texture white
property _Color color 1 1 1 1
property _intensity float 1
property _Center vector 0.5 0.5 0 0
property _WaveIntensity float 0
property _RingWidth float 0.1
property _Radius float 0.5
property _PastDistance float 0
define RIPPLE
tag Queue Transparent-5

pass
blend source_alpha one_minus_source_alpha one one_minus_source_alpha
depth_write off
include "flat_picture.inc"
