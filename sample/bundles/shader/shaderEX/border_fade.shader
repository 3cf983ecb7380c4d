# A picture that fades out toward its edges, over the shares of it that _AlphaOffset gives for the
# left, right, bottom and top.
shader "Unlit/CameraRenderAlphaBlend"
property _AlphaOffset vector 0 0 0 0
define BORDER_FADE
include "transparent_colored.inc"
