# For what scripts put into the world.
shader "Sample/Crystal"
include "scene/crystal.inc"
