shader "V/Character/Baked4"
define BAKED_BONES 4
include "model/baked_character.inc"
