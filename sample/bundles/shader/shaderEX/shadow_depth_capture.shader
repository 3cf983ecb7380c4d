# In place of a thing's own shader: how near it is to an orthographic camera, from 1 at the near
# plane to 0 at the far one. Red has the whole 255ths, and green the rest.
shader "Hidden/V/DepthCapture"

pass
cull off
include "shadow/caster.inc"
vertex
    void main() { gl_Position = _ViewProjection * vec4(caster_point(), 1.0); }
end
fragment
    void main() {
        float steps = (1.0 - gl_FragCoord.z) * 255.0;
        color_out = vec4(floor(steps) / 255.0, fract(steps), 0.0, 1.0);
    }
end
