-- Music plays, and each crystal hums where it stands. A change of maps has silenced both. The sounds
-- are the bundles below "sound/".

local world = require "game/world"

local sounds = {}

local HUMS = { "crystal/low", "crystal/middle", "crystal/high" }
local SILENT_FROM, FULL_UP_TO = 11, 4 -- distances from the camera

function sounds.enter()
    local manager = soundManager.GetInstance()
    manager:PlayBGMusic("music/island", true, -1)
    for i = 1, world.crystals() do
        manager:Play3DSound(HUMS[i % #HUMS + 1], world.crystal(i).position, SILENT_FROM, FULL_UP_TO)
    end
end

return sounds
