# Pictures of the loading screen.
shader "Transparent Colored"
include "transparent_colored.inc"
