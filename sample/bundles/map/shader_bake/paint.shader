# For the things of a map that may hide the hero.
shader "Scene/Paint"
define GIVES_WAY
include "scene/lit.inc"
