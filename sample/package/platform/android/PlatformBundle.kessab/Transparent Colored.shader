# Pictures of the loading screen.
shader "Unlit/Transparent Colored"
include "transparent_colored.inc"
