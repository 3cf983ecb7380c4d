# Letters of the loading screen.
shader "Unlit/Text"
include "text.inc"
include "text_pass.inc"
