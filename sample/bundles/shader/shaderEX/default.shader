# Polygons without a sprite. They give their colour as _Color, with their vertices or both ways, and
# it counts once.
shader "V/Default"
property _Color color 1 1 1 1
include "ui/clip.inc"

pass
both
    varying vec4 tint;
end
vertex
    uniform vec4 _Color;
    void main() { tint = min(color, _Color); gl_Position = ui_vertex(); }
end
fragment
    void main() { color_out = vec4(tint.rgb, tint.a * clip_alpha()); }
end
