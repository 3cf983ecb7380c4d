-- A map's grass, if it has some. It gives way to the hero, and a story's cameras see all of it.

local camera = require "game/camera"
local hero = require "game/hero"
local maps = require "game/maps"
local story = require "game/story"

local meadow = {}

local FULL, HALF = 9, 21 -- metres from him: up to there it grows in full, and by half

local grass

function meadow.arrive()
    grass = Engine.SceneObject.New("Grass"):AddComponent(GrassGPUManager)
    grass.showLevel = GrassGPUManager.ShowLevel.mid
    grass:SetCullingDistance(FULL, HALF)
end

local function show_to_story()
    local seen_by = story.camera()
    if seen_by then grass:SetStoryCamera(seen_by) end
    grass.bRenderAll = seen_by ~= nil
end

-- He gets another object with some changes of his look.
function meadow.update()
    show_to_story()
    local role = hero.figure.ready and hero.figure.model:GetTransform()
    if not role or role == grass.mRoleTrans then return end
    if grass.mRoleTrans then
        grass.mRoleTrans = role
        grass:SetCullGroupBindIsMainCamera(false) -- but to him, as he is now
    else
        grass:InitGrass(maps.current, camera.main, role)
    end
end

return meadow
