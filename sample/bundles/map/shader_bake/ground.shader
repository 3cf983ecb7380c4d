# Ground and stones, which grass, sand, dirt and rock cover by shares: the vertices' coordinates u
# and v, and the second ones. _MainTex has a grain for each in its four channels. It lies on the
# world, so whatever touches joins without a seam. The vertices' colour is for shade.
shader "Scene/Ground"
property _MainTex texture gray
property _Grass color 0.36 0.52 0.2 1
property _Sand color 0.86 0.76 0.56 1
property _Dirt color 0.62 0.5 0.36 1
property _Rock color 0.6 0.59 0.57 1
property _Grain float 0.3
tag RenderType Opaque

pass
include "scene/lighting.inc"
include "scene/ripples.inc"
include "scene/snow.inc"
both
    varying vec4 cover;
    varying vec3 facing, tone;
end
vertex
    void main() {
        cover = vec4(uv.xy, uv2.xy);
        tone = color.rgb;
        facing = to_world_direction(normal);
        place_in_light(to_world(position), facing);
        gl_Position = to_clip(position);
    }
end
fragment
    uniform sampler2D _MainTex;
    uniform vec4 _Grass, _Sand, _Dirt, _Rock;
    uniform float _Grain;
    void main() {
        // Steep faces slide along a slanting cut, and far ones are too small for any grain.
        vec2 place = (lit_place.xz + lit_place.y * vec2(0.71, 0.57)) * _Grain;
        float near = clamp(1.6 - distance(lit_place, _CameraPosition.xyz) * 0.04, 0.0, 1.0);
        vec4 grain = mix(vec4(0.5), texture(_MainTex, place), near);

        // Whichever stands out shows first where two of them meet.
        vec4 shares = max(cover + cover * (1.0 - cover) * (grain - 0.5) * 5.0, 0.0);
        shares *= shares;
        shares /= max(dot(shares, vec4(1.0)), 0.001);
        vec4 light = shares * (0.45 + 1.1 * grain);
        vec3 painted = _Grass.rgb * light.x + _Sand.rgb * light.y + _Dirt.rgb * light.z + _Rock.rgb * light.w;
        vec3 up = normalize(facing);
        painted = snowed(painted * tone, up, dot(shares, grain));
        color_out = vec4(fogged(surface_color(painted) * light_on(up)), 1.0);
    }
end
