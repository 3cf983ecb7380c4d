# The splashes of `RainSplashes`, which are born at the height of the ground below the player. Where the
# rain has captured what it meets, such as a roof, they stand on that.
shader "Weather/RainSplash"
property _MainTex texture white
property _Intensity vector 1 1 1 1
property _SplashSize float 0.2
property _RainCameraCollisionDepthMap texture white
property _AuxCamParams vector
property _RainCameraForward vector 0 -1 0 1
property _RainCameraPos vector
property _RainCameraProjectionMatrix matrix

variant
level 200
vertex
    uniform sampler2D _RainCameraCollisionDepthMap;  // 0 at the near plane, 1 at the far one
    uniform vec4 _AuxCamParams;                      // z, w: the near and the far plane
    uniform vec4 _RainCameraForward;                 // w: how steeply the rain falls
    uniform vec4 _RainCameraPos;
    uniform mat4 _RainCameraProjectionMatrix;
    uniform float _SplashSize;

    // Along the rain, so that the capture is read at the right place for any slant.
    vec3 way_to_ground(vec3 middle) {
        vec4 seen = _RainCameraProjectionMatrix * vec4(middle, 1.0);
        vec2 at = seen.xy / max(seen.w, 0.0001) * 0.5 + 0.5;
        ivec2 size = textureSize(_RainCameraCollisionDepthMap, 0);
        float depth = texelFetch(_RainCameraCollisionDepthMap, clamp(ivec2(at * vec2(size)), ivec2(0), size - 1), 0).r;
        bool is_there = depth > 0.002 && depth < 0.998;  // empty pixels are black or white
        if (!is_there || at != clamp(at, 0.0, 1.0)) return vec3(0.0);
        float surface = mix(_AuxCamParams.z, _AuxCamParams.w, depth);
        // A capture has 255 steps; half of one more, so that no splash sinks in.
        float lift = 0.5 * _SplashSize + (_AuxCamParams.w - _AuxCamParams.z) / 510.0;
        vec3 down = _RainCameraForward.xyz;
        float way = surface - lift / max(_RainCameraForward.w, 0.1) - dot(middle - _RainCameraPos.xyz, down);
        return down * way;
    }
end
include "weather/splash.inc"

variant
level 100
vertex
    vec3 way_to_ground(vec3 middle) { return vec3(0.0); }
end
include "weather/splash.inc"
