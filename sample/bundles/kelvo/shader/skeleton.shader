# The pictures of a 2D skeleton. In a panel that clips, its depth helper takes the twin for one panel.
shader "Skeletal/Skeleton"
include "transparent_colored.inc"
