# Covers the screen but for a circle. Centre and radius are in the units of the UI's root, from the
# middle of the screen. The edge is sharp while _BlurRadius is 100, and softens as that falls.
shader "V/ScreenEffect/ScreenCircleEffect"
property _Color color 0 0 0 1
property _Alpha float 1
property _Center vector 0 0 0 0
property _Radius float 100
property _BlurRadius float 100
include "ui/clip.inc"

pass
both
    varying vec2 place;
end
vertex
    void main() { place = position.xy; gl_Position = ui_vertex(); }
end
fragment
    uniform vec4 _Color, _Center;
    uniform float _Alpha, _Radius, _BlurRadius;
    void main() {
        float softness = clamp(1.0 - _BlurRadius / 100.0, 0.0, 1.0);
        float edge = max(0.25 * softness * _Radius, fwidth(place.x));
        float outside = smoothstep(-edge, edge, distance(place, _Center.xy) - _Radius);
        if (_Radius <= 0.0) outside = 1.0;
        color_out = vec4(_Color.rgb, _Color.a * _Alpha * outside * clip_alpha());
    }
end
