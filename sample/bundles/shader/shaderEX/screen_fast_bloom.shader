shader "V/ScreenEffect/FastBloom"
include "screen/fast_bloom.inc"
