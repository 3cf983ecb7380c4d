-- Music plays, and each crystal hums where it stands. A change of maps has silenced both. The sounds
-- are the bundles below "sound/".
--
--     sounds.set_volume("music", 0.5)      or "effects"
--     sounds.hush(true)                    something else is to be heard

local memory = require "game/memory"
local world = require "game/world"

local sounds = {}

local HUMS = { "crystal/low", "crystal/middle", "crystal/high" }
local SILENT_FROM, FULL_UP_TO = 11, 4 -- distances from the camera
local HUSHED = 0.15

local volumes
local hushed = false
local unheard -- hums whose sound is still to come

local function manager() return soundManager.GetInstance() end

local function heed_volumes()
    manager():SetBGMusicVolume(volumes.music * (hushed and HUSHED or 1))
    manager():SetSoundVolume(volumes.effects)
    unheard = true
end

function sounds.volume(kind) return volumes[kind] end

function sounds.set_volume(kind, volume)
    volumes[kind] = volume
    heed_volumes()
end

function sounds.hush(on)
    hushed = on
    heed_volumes()
end

function sounds.start()
    volumes = memory.open("volumes")
    volumes.music, volumes.effects = volumes.music or 1, volumes.effects or 1
    heed_volumes()
end

function sounds.enter()
    manager():PlayBGMusic("music/island", true, -1)
    for i = 1, world.crystals() do
        manager():Play3DSound(HUMS[i % #HUMS + 1], world.crystal(i).position, SILENT_FROM, FULL_UP_TO)
    end
    unheard = world.crystals() > 0
end

-- What sounds at a place has a volume of its own, once its file has come.
function sounds.update()
    local hums = unheard and Engine.SceneObject.Find("Sound3dRoot")
    if not hums then return end
    unheard = false
    for i = 0, hums.transform.childCount - 1 do
        local source = hums.transform:Child(i).object:GetComponent(Engine.AudioSource)
        if source then source.volume = volumes.effects else unheard = true end
    end
end

return sounds
