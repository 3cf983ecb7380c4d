# For what scripts put into the world.
shader "Sample/Lit"
include "scene/lit.inc"
