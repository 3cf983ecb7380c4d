# The shadow on the floor of a preview.
shader "V/ModelEffect/planarShadow"
include "model/floor_shadow.inc"
