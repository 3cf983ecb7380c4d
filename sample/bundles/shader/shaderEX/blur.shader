# Makes the blurred copy of a texture widget: the first pass shrinks, the second blurs along a line.
shader "Hidden/Blur Behind/Blur"
property _MainTex texture white
property _Parameter vector 0 0 0 0
cull off
depth_test always
depth_write off
both
    varying vec2 place;
end
vertex
    void main() { place = uv.xy; gl_Position = vec4(position.xy, 0.0, 1.0); }
end
fragment
    uniform sampler2D _MainTex;
    uniform vec4 _Parameter;
    // On both sides of this pixel.
    vec4 pair(vec2 away) { return texture(_MainTex, place + away) + texture(_MainTex, place - away); }
end

pass "Shrink"
fragment
    void main() {
        vec2 away = _Parameter.xy / vec2(textureSize(_MainTex, 0));
        color_out = (pair(away) + pair(away * vec2(1.0, -1.0))) / 4.0;
    }
end

pass "Blur"
fragment
    void main() {
        vec2 away = _Parameter.xy;
        color_out = (3.0 * pair(vec2(0.0)) + 4.0 * pair(away) + pair(2.0 * away)) / 16.0;
    }
end
