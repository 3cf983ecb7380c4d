-- At night the crystals light up the island's circle, and fireflies come.

local day = require "game/day"
local effects = require "game/effects"
local figures = require "game/figures"

local night = {}

local MEADOW = Vector3.New(0, 0.8, 0) -- its middle, at the fireflies' height

local glow -- lamps by the crystals, on the island
local fireflies -- while they are there

function night.arrive(map)
    if map ~= "island" then return end
    glow = Engine.SceneObject.Copy(SyncResLoader.LoadSceneObjectFromBundle("world/glow.kessab"))
    glow:SetActive(false)
end

local function send_away()
    if fireflies then fireflies:Destroy() end
    fireflies = nil
end

function night.leave()
    send_away()
    glow = nil
end

function night.update()
    if not glow then return end
    if day.is_dark ~= glow.activeSelf then glow:SetActive(day.is_dark) end
    if not day.is_dark then return send_away() end
    fireflies = fireflies or effects.loop("fireflies", MEADOW)
    fireflies:SetPlaySpeed(figures.still and 0 or 1)
end

return night
