# Letters: the font's texture says how much of each pixel they cover, their corners the colour.
shader "Unlit/Text"
include "text.inc"
include "text_pass.inc"
