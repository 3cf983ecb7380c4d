# A bolt, as `BoltBuilder` makes it. Each segment's quad is turned to the eye here, and shines by the
# distance from the segment. The brightest one shows where many meet, so joints don't: the bolt
# looks like one line.
shader "Weather/Lightning"
property _Intensity float 1
property _InsideColor color 1 1 1 1    # of the channel itself
property _OutsideColor color 1 1 1 1   # of the air around it, which the channel tints
tag Queue Transparent+100
tag RenderType Transparent
blend one one
blend_action max
cull off
depth_write off
color_mask 14

pass
both
    // Along the segment from its start, and across: both in halves of the quad's width.
    varying vec2 place;
    varying float reach;   // where the segment ends
    varying float pixel;   // as wide as that
    varying float light;
end
vertex
    uniform float _Intensity;
    void main() {
        float aspect = length(tangent.xyz);
        float half_width = distance(position, color.xyz) * inversesqrt(1.0 + aspect * aspect);
        vec3 start = to_world(color.xyz - tangent.xyz * half_width);
        vec3 way = to_world_direction(tangent.xyz * (2.0 - 1.0 / aspect) * half_width);

        vec3 sight = normalize(start - _CameraPosition.xyz);
        way -= sight * dot(way, sight);
        float seen = length(way);
        way = seen > 0.0001 ? way / seen : normalize(cross(sight, vec3(0.0, 1.0, 0.01)));
        reach = seen / half_width;
        place = vec2(uv.x * (reach + 1.0), uv.y * 2.0 - 1.0);
        vec3 corner = start + (way * place.x + cross(sight, way) * place.y) * half_width;
        gl_Position = _ViewProjection * vec4(corner, 1.0);
        pixel = 2.0 * gl_Position.w / (_Projection[1][1] * _ScreenSize.y * half_width);
        light = _Intensity / length(normal);
    }
end
fragment
    uniform vec4 _InsideColor, _OutsideColor;
    const float CHANNEL = 0.07;
    const float BRIGHTEST = 1.6;  // else all would drown in its bloom
    void main() {
        float away = length(vec2(max(place.x - reach, 0.0), place.y));
        // A channel that is thinner than a pixel is as wide as one, and dimmer.
        float inside = clamp((CHANNEL - away) / pixel + 0.75, 0.0, 1.0) * min(CHANNEL / pixel + 0.25, 1.0);
        float outside = 0.03 * pow(1.0 - min(away, 1.0), 2.0) / (0.1 + away);
        vec3 air = _OutsideColor.rgb * mix(vec3(1.0), _InsideColor.rgb, 0.7);
        vec3 color = (_InsideColor.rgb * inside + air * outside) * light;
        color_out = vec4(min(color, BRIGHTEST), 0.0);
    }
end
