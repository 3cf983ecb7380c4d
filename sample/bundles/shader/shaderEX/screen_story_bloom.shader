# The cheap bloom, under the name that cutscenes know.
shader "K5/ScreenEffect/FastBloom"
include "screen/fast_bloom.inc"
