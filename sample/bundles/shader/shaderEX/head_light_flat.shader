# The flat light around a model: its picture is added to the ground.
shader "V/Scene/SpriteAdditiveOrder5"
property _MainTex texture white
property _Color color 1 1 1 1
property _intensity float 1
tag Queue Transparent+5
blend one one zero one
depth_write off

pass
both
    varying vec2 place;
end
vertex
    void main() {
        place = uv.xy;
        gl_Position = to_clip(position);
    }
end
fragment
    uniform sampler2D _MainTex;
    uniform vec4 _Color;
    uniform float _intensity;
    void main() {
        vec4 light = texture(_MainTex, place) * _Color;
        color_out = vec4(light.rgb * light.a * _intensity, 1.0);
    }
end
