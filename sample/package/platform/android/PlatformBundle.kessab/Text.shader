# Letters of the loading screen.
shader "Text"
include "text.inc"
