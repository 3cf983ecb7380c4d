# The twin of "Effects/Glow" within a panel. It stands here because it is looked up by its name.
shader "Effects/GlowClip 1"
define CLIPPED
include "glow.inc"
