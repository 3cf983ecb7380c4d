# Pictures with soft edges: windows, and shadows on the ground.
shader "Unlit/Transparent Colored"
include "transparent_colored.inc"
