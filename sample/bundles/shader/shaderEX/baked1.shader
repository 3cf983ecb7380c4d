shader "V/Character/Baked1"
define BAKED_BONES 1
include "model/baked_character.inc"
