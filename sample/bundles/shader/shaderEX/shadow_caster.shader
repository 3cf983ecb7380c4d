# In place of everything's own shader, for the camera of a `SceneRealtimeShadow`.
shader "V/Util/ShadowCaster"
property _MainTex texture white
property _Cutoff float 0.5

variant
tag RenderType Opaque
pass
include "shadow/light_depth.inc"

variant
tag RenderType TransparentCutout
pass
both
    #define CUT_OUT
end
include "shadow/light_depth.inc"
