# As in the effects' own bundle, for whoever looks it up by name, and its twin within a panel.
shader "V/Particles/Additive"
twin clip "{}Clip 1" CLIPPED
include "glow.inc"
