# The sky, on any closed mesh around its origin: only directions count, so neither the camera's place
# nor its far plane matters. Copied into a texture, it is a panorama with north in the middle.
# `SkyMgr` or `SkyCtrl` gives it all its values.
shader "V/Environ/Skybox"
property _MoonSampler texture clear
property _WeatherMap texture black
property _NoiseTex texture gray
property _SunDiskColor color 1 1 1 1
property _SkyBottomColor color 1 1 1 1
tag RenderType Background

pass
cull off
depth_test always
depth_write off
keywords DELVA_HDR_MODE _SKY_OFF _CLOUD_OFF _FOATCLOUD
both
    varying vec3 looking;
    bool is_copy() { return _ViewProjection == mat4(1.0); }
end
vertex
    void main() {
        looking = is_copy() ? position : to_world_direction(position);
        gl_Position = _Projection * vec4(mat3(_View) * looking, 1.0);
        gl_Position.z = 0.0;
    }
end
include "sky/air.inc"
include "sky/night.inc"
include "sky/clouds.inc"
fragment
    uniform vec4 _colorCorrection;

    vec3 panorama(vec2 at) {
        vec2 angles = at * vec2(3.14159, 1.5708);
        return vec3(sin(angles.x) * cos(angles.y), sin(angles.y), cos(angles.x) * cos(angles.y));
    }

    void main() {
        vec3 way = is_copy() ? panorama(looking.xy) : normalize(looking);
        vec3 glow = scattered(way) + night_glow(way);
        vec3 light = glow, discs = sun_disc(way) + moon_and_stars(way);
    #ifdef _SKY_OFF
        light = discs = vec3(0.0);
    #endif
    #ifndef _CLOUD_OFF
        vec4 cloud = clouds(way, glow);
        light = mix(light, cloud.rgb, cloud.a);
        discs *= (1.0 - cloud.a) * (1.0 - cloud.a);
    #endif
    #ifndef DELVA_HDR_MODE
        light = 1.0 - exp(-light);
    #endif
        light = max((light + discs) * _colorCorrection.x, 0.0);
        color_out = vec4(covered(way, pow(light, vec3(_colorCorrection.y))), 1.0);
    }
end
