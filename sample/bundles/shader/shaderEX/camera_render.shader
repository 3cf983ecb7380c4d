# A list's picture.
shader "Unlit/CameraRender"
include "ui/filmed.inc"
