-- In the court it is always midnight. Its lamps and windows glow, and whatever stands there casts a
-- shadow in the moonlight.

local camera = require "game/camera"
local day = require "game/day"
local hero = require "game/hero"

local court = {}

local outside -- the time of day, while the hero is in the court
local shadow -- from when the moon has been placed

local function light_windows(on) Engine.Shader.SetGlobalFloat("_GlobalSceneEmission", on and 1 or 0) end

function court.arrive(map)
    if map ~= "court" then return end
    outside = { hour = day.hour, passes = day.passes }
    day.hour, day.passes = 0, false
    light_windows(true)
    ProjectionShadowMap.EnableShadow(false) -- it shares its matrix with the court's
end

local function cast_shadows()
    shadow = Engine.SceneObject.Find("Shadow"):GetComponent(SceneRealtimeShadow)
    shadow.MainCameraTrans = camera.main.transform
    shadow.sceneLightDirection = Vector3.zero -- it reads the moon's
    shadow:OpenShadowmaskDistance()
end

function court.update()
    if not outside then return end
    if not shadow then cast_shadows() end
    if hero.figure.ready then shadow.mainRoleTrans = hero.figure.model:GetInstanceObj().transform end
end

function court.leave()
    if not outside then return end
    day.hour, day.passes = outside.hour, outside.passes
    light_windows(false)
    ProjectionShadowMap.EnableShadow(true)
    outside, shadow = nil, nil
end

return court
