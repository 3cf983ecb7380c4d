# In place of a thing's own shader: its shape in white, for a projector's shadow.
shader "V/ModelEffect/RawModel"

pass
cull off
include "shadow/caster.inc"
vertex
    void main() { gl_Position = _ViewProjection * vec4(caster_point(), 1.0); }
end
fragment
    void main() { color_out = vec4(1.0); }
end
