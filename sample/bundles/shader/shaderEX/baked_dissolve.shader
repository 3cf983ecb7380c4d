shader "GPUSkinning/GPUSkinning_Unlit_Skin2DynamicDissloveStone"
define BAKED_BONES 2
include "model/dissolve.inc"
