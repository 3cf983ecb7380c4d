# A soft dark spot that fills its square. Its mesh hangs low, since models hold it 0.15 above
# their feet.
shader "V/Character/CircleShadow"
property _Color color 0 0 0 0.45
tag Queue Transparent-10
blend source_alpha one_minus_source_alpha zero one
depth_write off

pass
both
    varying vec2 from_middle;
end
vertex
    void main() {
        from_middle = uv.xy * 2.0 - 1.0;
        gl_Position = to_clip(position);
    }
end
fragment
    uniform vec4 _Color;
    void main() {
        color_out = vec4(_Color.rgb, _Color.a * (1.0 - smoothstep(0.35, 1.0, length(from_middle))));
    }
end
