# _WaveSize is 2 pi by the ring's width.
shader "V/FX/ScreenDistortionEffect2"
include "screen/ring.inc"

pass
fragment
    void main() { color_out = ring(6.2831853 / max(abs(_WaveSize), 0.0001)); }
end
