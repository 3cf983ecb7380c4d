# Glass that seems to hold its own light: bright where one looks along its surface. It is
# brighter than white, so it blooms.
shader "Sample/Crystal"
property _Color color 1 1 1 1
tag RenderType Opaque

pass
include "scene/lighting.inc"
both
    varying vec3 facing, eye;
end
vertex
    void main() {
        facing = to_world_direction(normal);
        eye = _CameraPosition.xyz - to_world(position);
        place_in_light(to_world(position), facing);
        gl_Position = to_clip(position);
    }
end
fragment
    uniform vec4 _Color;
    void main() {
        vec3 out_of = normalize(facing), to_eye = normalize(eye);
        vec3 to_sun = main_light_direction();
        float edge = pow(1.0 - abs(dot(out_of, to_eye)), 2.0);
        float shine = pow(max(dot(out_of, normalize(to_sun + to_eye)), 0.0), 24.0);
        float light = 0.55 + 0.45 * dot(out_of, to_sun);
        color_out = vec4(_Color.rgb * (0.7 + 1.5 * light + 1.1 * edge) + main_light_color() * shine, 1.0);
    }
end
