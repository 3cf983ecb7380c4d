# A list's picture behind a mask.
shader "Unlit/CameraRenderMask"
include "ui/filmed.inc"
