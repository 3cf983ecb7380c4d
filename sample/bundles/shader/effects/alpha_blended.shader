# For smoke and dust: covers what is behind it.
shader "V/Particles/AlphaBlended"
include "glow.inc"
blend source_alpha one_minus_source_alpha one one_minus_source_alpha
