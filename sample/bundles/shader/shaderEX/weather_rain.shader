# Falling rain, on a cone around the camera: `Rain` in src/scene/weather/rain/rain.h. Its lower
# level doesn't know of roofs and walls.
shader "Weather/Rain"
property _MainTex texture black          # red: streaks; for each, green: how far back it is in its
                                         # layer, blue: how bright. None reaches the left edge
property _Color color 0.76 0.8 0.91 0.3
property _RainSpeed float 9              # by which the client moves the layers
property _Fallen vector 0 0 0 0          # how far each has come, of one repeat of the texture
property _StartDistance float 3
property _ColorCutOff vector 0 0 0 0     # what is too faint, for each layer
property _Layer1Params vector 0.05 0.2 2 1    # speed on both axes, brightness, depth
property _Layer2Params vector 0.2 0.15 1.7 4
property _Layer3Params vector 0.05 0.25 1 15
property _Layer4Params vector 0.05 0.25 1 15
property _Layer1ST vector 12 10 0 0           # how often the texture repeats
property _Layer2ST vector 40 38 0 0
property _Layer3ST vector 38 40 0 0
property _Layer4ST vector 54 100 0 0
property _MainCamUVFlipped float 0
property _MainCameraDepthMap texture white
property _RainCameraCollisionDepthMap texture white
property _AuxCamParams vector 0 0 0 0         # near and far of the first map, and of the second
property _RainCameraProjectionMatrix matrix   # from the world to the second

variant
level 200
tag Queue Transparent+500
pass
fragment
    #define OCCLUDED
end
include "weather/rain.inc"

variant
level 100
tag Queue Transparent+500
pass
include "weather/rain.inc"
