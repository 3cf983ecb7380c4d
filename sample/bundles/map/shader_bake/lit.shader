# For the things of a map.
shader "Scene/Lit"
include "scene/lit.inc"
