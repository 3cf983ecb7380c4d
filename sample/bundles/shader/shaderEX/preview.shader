# Shows a preview in its sprite.
shader "V/UI/UIHeadMask"
include "ui/preview.inc"
