shader "V/Character/Baked2"
define BAKED_BONES 2
include "model/baked_character.inc"
