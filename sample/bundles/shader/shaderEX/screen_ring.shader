# _WaveSize is the ring's width.
shader "V/ScreenEffect/ScreenDistortionEffect"
include "screen/ring.inc"

pass
fragment
    void main() { color_out = ring(_WaveSize); }
end
