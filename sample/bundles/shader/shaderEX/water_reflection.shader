# In place of every shader, for what water mirrors: it fades with its height, and its colour is
# multiplied by that alpha. The camera turns all triangles over and flips no culling.
shader "K5/ModelEffect/ReflectionModelWorldPos"
property _MainTex texture white
property _Color color 1 1 1 1
cull off

pass
include "model/baked_skinning.inc"
include "scene/lighting.inc"
both
    varying vec2 place;
    varying vec3 facing;
    varying vec4 tint;
end
vertex
    uniform vec4 _MainTex_ST, _Color;
    void main() {
        vec3 point = position, outward = normal;
        bend_baked(point, outward);
        place = uv.xy * _MainTex_ST.xy + _MainTex_ST.zw;
        tint = color * _Color;
        facing = to_world_direction(outward) + vec3(0.0, 0.001, 0.0);  // particles have no normals
        place_in_light(to_world(point), facing);
        gl_Position = to_clip(point);
    }
end
fragment
    uniform sampler2D _MainTex;
    uniform float _WorldPosMirrorFadeHeight, _WorldPosMirrorFadeLength;
    void main() {
        vec4 texel = texture(_MainTex, place) * tint;
        float left = (_WorldPosMirrorFadeHeight - lit_place.y) / max(_WorldPosMirrorFadeLength, 0.001);
        if (texel.a < 0.5 || left <= 0.0) discard;
        vec3 lit = fogged(surface_color(texel.rgb) * light_on(normalize(facing)));
        color_out = vec4(lit, 1.0) * smoothstep(0.0, 0.7, left);
    }
end
