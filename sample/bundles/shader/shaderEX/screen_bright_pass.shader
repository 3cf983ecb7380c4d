# threshold: what is taken off each colour, and the factor for the rest.
shader "Hidden/BrightPassFilterForBloom"
property _MainTex texture black
property threshold vector 0.5 1 0 0
include "screen/pass.inc"

pass
fragment
    uniform vec4 threshold;
    void main() { color_out = max(texture(_MainTex, place) - threshold.x, 0.0) * max(threshold.y, 0.0); }
end
