# A story's figure that burns away. Where the map is darker than _DissolveThreshold it is gone, and
# the rim of what is left, twice _ColorFactorA wide, glows from colour A at the edge to B. Beyond
# _FlyThreshold the remains drift outward and up, by _FlyFactor.
shader "K5/ModelEffect/DissolveEffect"
property _MainTex texture white
property _Color color 1 1 1 1
property _DissolveMap texture gray
property _DissolveThreshold float 0
property _DissolveColorA color 1 1 0 1
property _DissolveColorB color 1 0 0.1333 1
property _ColorFactorA float 0.04
property _FlyThreshold float 0.3
property _FlyFactor float 3

pass
cull off
both
    varying vec2 place, on_map;
    varying float light;
    uniform float _DissolveThreshold;
end
vertex
    uniform vec4 _MainTex_ST;
    uniform float _FlyThreshold, _FlyFactor;
    void main() {
        place = uv.xy * _MainTex_ST.xy + _MainTex_ST.zw;
        // By the shape too: figures that are painted from a palette have hardly any coordinates.
        on_map = (uv.xy + position.xy + position.z * vec2(0.7, 0.4)) * 0.35;
        light = 0.8 + 0.25 * normalize(to_world_direction(normal) + 1e-6).y;
        float flown = max(_DissolveThreshold - _FlyThreshold, 0.0) * _FlyFactor * 0.1;
        gl_Position = to_clip(position + (normal * 0.3 + vec3(0.0, 1.0, 0.0)) * flown);
    }
end
fragment
    uniform sampler2D _MainTex, _DissolveMap;
    uniform vec4 _Color, _DissolveColorA, _DissolveColorB;
    uniform float _ColorFactorA;
    void main() {
        float left = textureLod(_DissolveMap, fract(on_map), 0.0).r - _DissolveThreshold;
        if (left < 0.0) discard;
        float rim = left / max(_ColorFactorA, 1e-4);
        vec3 glow = mix(_DissolveColorA.rgb, _DissolveColorB.rgb, min(rim, 1.0));
        vec3 surface = texture(_MainTex, place).rgb * _Color.rgb * (gl_FrontFacing ? light : 0.35);
        float burning = _DissolveThreshold > 0.0 ? 1.0 - smoothstep(1.0, 2.0, rim) : 0.0;
        color_out = vec4(mix(surface, glow, burning), 1.0);
    }
end
