# Reads a red of 257 in the vertex stage. Red: it came whole. Blue: something came.
shader "V/Util/CheckSupportVertTex2DLod"
property _MainTex texture black

pass
both
    flat varying vec4 answer;
end
vertex
    uniform sampler2D _MainTex;
    void main() {
        float red = textureLod(_MainTex, uv.xy, 0.0).r;
        answer = vec4(red > 256.0, 0.0, red > 0.5, 1.0);
        gl_Position = to_clip(position);
    }
end
fragment
    void main() { color_out = answer; }
end
