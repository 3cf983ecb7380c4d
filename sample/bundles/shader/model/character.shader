# What figures are made of.
shader "V/Character/Lit"
property _MainTex texture white
property _Color color 1 1 1 1
property _intensity float 1
include "model/opaque.inc"

pass
include "model/character.inc"
