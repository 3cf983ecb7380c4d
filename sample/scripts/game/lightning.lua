-- Every few seconds, lightning jumps from a crystal to the next.

local effects = require "game/effects"
local figures = require "game/figures"
local world = require "game/world"

local lightning = {}

local REST, FLASH = 2.2, 0.8 -- seconds
local STRANDS = { { width = 0.2, jitter = 0.22 }, { width = 0.09, jitter = 0.4 } }
local CORNERS = 3 -- in a metre
local TINT = Color.New(0.6, 0.5, 1)

local bolts = {} -- one for each strand
local from = 2 -- the crystal's number
local flashing, left = false, REST

local function flash()
    from = from % world.crystals() + 1
    for i, strand in ipairs(STRANDS) do
        bolts[i]:SetLightningEffect(world.crystal(from % world.crystals() + 1), Vector3.zero,
            TINT, strand.width, CORNERS, strand.jitter)
    end
end

function lightning.arrive(map)
    if map ~= "island" then return end
    for i in ipairs(STRANDS) do
        bolts[i] = effects.loop("lightning", Vector3.zero, function() bolts[i]:SetHideObject(not flashing) end)
    end
end

function lightning.leave()
    for _, bolt in ipairs(bolts) do bolt:Destroy() end
    bolts, flashing, left = {}, false, REST
end

function lightning.update(seconds)
    if figures.still or #bolts == 0 then return end
    left = left - seconds
    if left < 0 then
        flashing = not flashing
        left = flashing and FLASH or REST
        if flashing then flash() end
        for _, bolt in ipairs(bolts) do bolt:SetHideObject(not flashing) end
    end
    if not flashing then return end
    local place = world.crystal(from).position
    for _, bolt in ipairs(bolts) do bolt:SetLocalPosition(place) end
end

return lightning
