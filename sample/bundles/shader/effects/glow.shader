# Adds its light to what is behind it.
shader "Effects/Glow"
include "glow.inc"
