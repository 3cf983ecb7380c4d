-- The hero and his mount cast shadows, by sun and moon. The herd has only its dark spots.

local camera = require "game/camera"
local day = require "game/day"
local hero = require "game/hero"
local mount = require "game/mount"

local shadows = {}

local map
local casting = {} -- the objects, by figure

-- A figure gets a new object with some changes of its look.
local function keep_casting(figure)
    local object = figure and figure.ready and figure.model:GetInstanceObj()
    if not object or object == casting[figure] then return end
    casting[figure] = object
    map:AddSceneObject(object)
    if figure == hero.figure then map.mainRoleTrans = object.transform end
end

function shadows.start()
    ProjectionShadowMap.EnableShadow(true)
    ProjectionShadowMap.SceneShadowWithLight = true -- as long as the sun makes them
    map = ProjectionShadowMap.instance
    map.MainCameraTrans = camera.main.transform
    map.CameraSize = 8 -- wide enough for both, wherever the camera is
end

function shadows.leave() casting = {} end -- the change clears the map

function shadows.update()
    keep_casting(hero.figure)
    keep_casting(mount.figure)
    map.sceneLightDirection = day.light
end

return shadows
