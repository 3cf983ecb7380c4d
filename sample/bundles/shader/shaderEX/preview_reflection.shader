# In place of a figure's own shader: its reflection, which fades with the height above the mirror.
# Its camera sees all mirrored and flips no culling, so the front is culled here. The depth comes
# first, so that only the nearest surface shows.
shader "V/ModelEffect/ReflectionModelWorldPos"
property _MainTex texture white
property _Color color 1 1 1 1
property _intensity float 1
property _MirrorAlpha float 1
property _AlphaSrcMode float 1
property _AlphaDstMode float 10
define REFLECTED
cull front

pass "Depth"
blend zero one
include "model/character.inc"

pass "Color"
blend source_alpha one_minus_source_alpha [_AlphaSrcMode] [_AlphaDstMode]
depth_write off
include "model/character.inc"
