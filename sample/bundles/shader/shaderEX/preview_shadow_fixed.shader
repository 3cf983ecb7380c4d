# The same shadow for figures of several objects: all fade from one place.
shader "V/ModelEffect/PlaneShadowUseFixWorldPos"
define FROM_PLACE
include "model/floor_shadow.inc"
