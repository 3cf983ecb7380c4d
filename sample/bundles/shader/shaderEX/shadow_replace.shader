# Draws a caster into the scene's shadow map, which has no depth buffer: the nearest stays because
# it is the brightest. "shadow/scene_shadow.inc" reads it.
shader "Hidden/V/Scene/ShadowReplace"

pass
blend one one
blend_action max
cull off
depth_test always
depth_write off
include "shadow/caster.inc"
both
    varying float nearness;
end
vertex
    void main() {
        gl_Position = _ViewProjection * vec4(caster_point(), 1.0);
        nearness = 0.5 - 0.4 * gl_Position.z;
        gl_Position.z = 0.0;  // what stands beyond the two planes casts too
    }
end
fragment
    void main() { color_out = vec4(clamp(nearness, 0.03, 1.0)); }
end
