shader "V/ModelEffect/Dissolve"
include "model/dissolve.inc"
