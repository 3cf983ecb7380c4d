-- A map's grass, if it has some. It gives way to the hero.

local camera = require "game/camera"
local hero = require "game/hero"

local meadow = {}

local BLADES, FEWER = 9, 21 -- metres from him: up to there it grows in full, and by half

local grass

function meadow.arrive(map)
    grass = Engine.SceneObject.New("Grass"):AddComponent(GrassGPUManager)
    grass.showLevel = GrassGPUManager.ShowLevel.mid
    grass:SetCullingDistance(BLADES, FEWER)
    grass:InitGrass(map, camera.main, hero.figure.ready and hero.figure.model:GetTransform() or nil)
end

-- He gets another object with some changes of his look.
function meadow.update()
    if hero.figure.ready then grass.mRoleTrans = hero.figure.model:GetTransform() end
end

return meadow
