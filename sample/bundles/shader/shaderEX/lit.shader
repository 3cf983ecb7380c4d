# Things in the sun. Scripts move it and give it its colour, for all things at once:
# _SunDirection is the way that its light takes. What is far away fades into _FogColor.
shader "Sample/Lit"
property _MainTex texture white
property _Color color 1 1 1 1

pass
include "shadow/scene_shadow.inc"
both
    varying vec2 place;
    varying vec3 facing, point;
    varying float distance;
end
vertex
    uniform vec4 _MainTex_ST;
    void main() {
        place = uv.xy * _MainTex_ST.xy + _MainTex_ST.zw;
        facing = to_world_direction(normal);
        point = to_world(position);
        distance = length(_CameraPosition.xyz - point);
        gl_Position = to_clip(position);
    }
end
fragment
    uniform sampler2D _MainTex;
    uniform vec4 _Color, _SunDirection, _SunColor, _SkyColor, _FogColor;
    void main() {
        vec3 up = normalize(facing);
        vec3 light = _SkyColor.rgb * (0.75 + 0.25 * up.y) +
                     _SunColor.rgb * scene_shadow(point) * max(-dot(up, normalize(_SunDirection.xyz)), 0.0);
        vec3 color = texture(_MainTex, place).rgb * _Color.rgb * light;
        color_out = vec4(mix(color, _FogColor.rgb, smoothstep(9.0, 24.0, distance)), 1.0);
    }
end
