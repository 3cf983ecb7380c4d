# For the lamps of a map.
shader "Scene/Crystal"
include "scene/crystal.inc"
