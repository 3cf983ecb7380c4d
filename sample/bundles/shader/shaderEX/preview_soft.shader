# Shows a preview that fades out toward its edges.
shader "V/UI/UIHeadMaskAlphaBlend"
define SOFT_BORDERS
include "ui/preview.inc"
