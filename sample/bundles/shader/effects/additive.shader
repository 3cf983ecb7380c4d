# For sparks and light: adds to what is behind it.
shader "V/Particles/Additive"
include "glow.inc"
