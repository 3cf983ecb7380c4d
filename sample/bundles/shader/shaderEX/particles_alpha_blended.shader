# As in the effects' own bundle, for whoever looks it up by name, and its twin within a panel.
shader "V/Particles/AlphaBlended"
twin clip "{}Clip 1" CLIPPED
include "glow.inc"
blend source_alpha one_minus_source_alpha one one_minus_source_alpha
