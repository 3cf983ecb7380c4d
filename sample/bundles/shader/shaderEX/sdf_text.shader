# Distance-field letters, with outline and shadow.
shader "Unlit/SdfText_Outline_Underlay"
include "sdf_text.inc"
