-- The hero and his mount cast shadows in the sun. The herd has only its dark spots.

local camera = require "game/camera"
local hero = require "game/hero"
local mount = require "game/mount"
local world = require "game/world"

local shadows = {}

local map
local casting = {} -- the objects, by figure

-- A figure gets a new object with some changes of its look.
local function keep_casting(figure)
    local object = figure.ready and figure.model:GetInstanceObj()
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
    map.CameraSize = 8 -- wide enough for the island, wherever the camera is
end

function shadows.update()
    keep_casting(hero.figure)
    keep_casting(mount.figure)
    map.sceneLightDirection = world.sunlight
end

return shadows
