# Distance-field letters of the loading screen.
shader "Unlit/SdfText_Outline_Underlay"
include "sdf_text.inc"
