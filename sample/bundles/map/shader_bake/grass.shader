# Blades that a GrassGPUManager draws. A blade stands on its mesh's origin, and its texture
# coordinate v rises from 0 at the root to 1 at the tip. Near ones give way to the role; of the
# farther ones there are half as many, so they are broader.
shader "Scene/Grass"
property _MainTex texture white
property _RootColor color 0.16 0.33 0.12 1
property _Color color 0.55 0.76 0.28 1
property _Sway float 0.16
property _BendRadius float 1.1
tag RenderType Grass
cull off

pass "Normal"
both
    const bool near_role = true;
end
include "blade.inc"

pass "Detail"
both
    const bool near_role = false;
end
include "blade.inc"
