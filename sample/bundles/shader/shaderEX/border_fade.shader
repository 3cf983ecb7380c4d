# A list's picture that fades out toward its edges.
shader "Unlit/CameraRenderAlphaBlend"
include "ui/filmed.inc"
