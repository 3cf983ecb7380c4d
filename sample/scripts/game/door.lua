-- Each map has a door of light, which leads to the other one. A tap on it sends the hero through.

local arrivals = require "game/arrivals"
local camera = require "game/camera"
local ground = require "game/ground"
local hero = require "game/hero"
local hints = require "ui/hints"
local maps = require "game/maps"
local mark = require "game/mark"

local door = {}

local DOORS = { -- by map. One steps out of it the way that it faces
    island = { place = Vector3.New(-4.5, 0, 10.5), facing = Vector3.New(0.4, 0, -0.92), leads_to = "court" },
    court = { place = Vector3.New(0, 0, 10), facing = Vector3.back, leads_to = "island" },
}
local STEP = 1.4 -- metres from the door to who is about to pass, or has
local SIZE = Vector3.New(2.9, 2, 0.6) -- for those who walk around it

local here, curtain -- of the present map
local passed -- ends the hint

local function before(one) return one.place + one.facing * STEP end

local function pass()
    arrivals.fetch(here.leads_to, function(is_here)
        if not is_here or hero.figure.goal then return end -- he has walked off meanwhile
        local other = DOORS[here.leads_to]
        maps.go(here.leads_to, before(other), other.facing)
        passed()
    end)
end

function door.start() passed = hints.add("Step through the [FFD173]door of light[-]") end

function door.arrive(map)
    here = DOORS[map]
    local object = Engine.SceneObject.Copy(SyncResLoader.LoadSceneObjectFromBundle("world/door.kessab"))
    object.transform.position, object.transform.forward = ground.at(here.place), here.facing
    curtain = object.transform:Find("Veil")
    TerrainHelper.Instance:AddDynamicBlock(Bounds.New(object.transform.position + Vector3.up, SIZE),
        object.transform.eulerAngles.y, 0)
end

function door.tap(at)
    if not camera.sees(curtain, at) then return false end
    mark.hide()
    hero.go(before(here), pass)
    return true
end

return door
