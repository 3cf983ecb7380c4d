# In place of a thing's own shader, for the rain's two cameras: how far away it is, from black at
# the near plane to white at the far one. Neither is reached, since empty pixels are one or the other.
shader "Replacement/DepthCapture"
property _MainTex texture white
property _Color color 1 1 1 1
property _Cutoff float 0.5

variant
tag RenderType Opaque
pass
include "weather/depth_capture.inc"

variant
tag RenderType TransparentCutout
pass
both
    #define CUT_OUT
end
include "weather/depth_capture.inc"
