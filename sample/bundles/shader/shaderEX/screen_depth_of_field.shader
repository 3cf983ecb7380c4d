# Depth of field. A pixel's circle of confusion goes from -1, nearer than the focus, to 1, farther;
# 1 is a radius of _MaxCoC heights of the picture. Textures hold it from 0 to 1.
shader "V/ScreenEffect/DepthOfField"
property _MainTex texture black
property _Strength float 1
property _Distance float 10
property _LensCoeff float 0
property _MaxCoC float 0.01
property _RcpMaxCoC float 100
property _RcpAspect float 1
include "screen/pass.inc"
fragment
    uniform sampler2D _SceneDepth, _CoCTex, _DepthOfFieldTex;
    uniform float _Strength, _Distance, _LensCoeff, _MaxCoC, _RcpMaxCoC, _RcpAspect;
    float stored(float circle) { return circle * 0.5 + 0.5; }
    float circle_of(float kept) { return kept * 2.0 - 1.0; }
    vec4 nearest(sampler2D picture, vec2 at) {
        vec2 texel = texel_of(picture);
        return texture(picture, (floor(at / texel) + 0.5) * texel);
    }
    // The sizes of the four circles around a place. Blended with their signs, a near one and a far
    // one would make a sharp seam.
    vec4 sizes_around(vec2 at) {
        vec4 d = texel_of(_CoCTex).xyxy * vec4(0.5, 0.5, -0.5, -0.5);
        return abs(vec4(nearest(_CoCTex, at + d.xy).r, nearest(_CoCTex, at + d.zy).r,
                        nearest(_CoCTex, at + d.xw).r, nearest(_CoCTex, at + d.zw).r) * 2.0 - 1.0);
    }
    float least(vec4 four) { return min(min(four.x, four.y), min(four.z, four.w)); }
end

pass "CoCCalculation"
fragment
    void main() {
        float z = texture(_SceneDepth, place).r * 2.0 - 1.0;
        float away = (_Projection[3][2] - z * _Projection[3][3]) / (_Projection[2][2] - z * _Projection[2][3]);
        float radius = (away - _Distance) / max(away, 0.0001) * _LensCoeff * _Strength;
        color_out = vec4(stored(clamp(radius * _RcpMaxCoC, -1.0, 1.0)));
    }
end

# What is sharp counts for little, so that it doesn't bleed into the blur around it.
pass "DownsampleAndPrefilter"
fragment
    void main() {
        vec4 sum = vec4(0.0);
        float widest = 0.0;
        for (int i = 0; i < 4; ++i) {
            vec2 at = place + (vec2(i & 1, i >> 1) * 2.0 - 1.0) * texel_of(_MainTex);
            float circle = sign(circle_of(nearest(_CoCTex, at).r)) * least(sizes_around(at));
            sum += vec4(texture(_MainTex, at).rgb, 1.0) * (abs(circle) + 0.001);
            if (abs(circle) > abs(widest)) widest = circle;
        }
        color_out = vec4(sum.rgb / sum.a, stored(widest));
    }
end

# Gathers the taps whose circles reach this pixel. Its alpha is how much lies in front of the focus.
pass "BokehSmallKernel"
fragment
    const int kTaps = 16;
    void main() {
        vec4 own = texture(_MainTex, place);
        vec4 sum = vec4(own.rgb, 1.0) * 0.001;
        // What is behind the focus spreads over nothing that is sharper than itself. But a pixel in
        // focus shows none of this, and takes its surroundings' colour so that it leaves no halo.
        float room = abs(circle_of(own.a)) < 0.1 ? 1.0 : max(circle_of(own.a), 0.0);
        float near = 0.0;
        for (int i = 0; i < kTaps; ++i) {
            float radius = sqrt(float(i) / float(kTaps)), turn = float(i) * 2.3999632;  // a sunflower
            vec2 away = vec2(cos(turn) * _RcpAspect, sin(turn)) * radius * _MaxCoC;
            vec4 tap = nearest(_MainTex, place + away);
            float circle = circle_of(tap.a);
            float reach = circle < 0.0 ? -circle : min(circle, room);
            float weight = clamp((reach - radius) * 4.0 + 1.0, 0.0, 1.0) * smoothstep(0.02, 0.25, abs(circle));
            sum += vec4(tap.rgb, 1.0) * weight;
            if (circle < -0.1) near += weight;
        }
        color_out = vec4(sum.rgb / sum.a, min(2.0 * near / float(kTaps), 1.0));
    }
end

pass "PostFilter"
fragment
    void main() { color_out = box(_MainTex, 0.5); }
end

pass "Combine"
fragment
    void main() {
        vec4 sharp = texture(_MainTex, place), blurred = texture(_DepthOfFieldTex, place);
        float own = smoothstep(0.1, 0.7, dot(sizes_around(place), vec4(0.25)));
        color_out = vec4(mix(sharp.rgb, blurred.rgb, max(own, blurred.a)), sharp.a);
    }
end
