-- The gate to the island's beach. A tap on its lever sends the hero there, to shut or open it. While
-- it is shut, whoever wants through walks around the end of the wall.

local camera = require "game/camera"
local hero = require "game/hero"
local hints = require "ui/hints"
local mark = require "game/mark"

local gate = { open = true }

local SECONDS = 0.9
local WIDE = 104 -- degrees that each half opens
local LEAN = 32 -- degrees of the lever
local STAND = Vector3.New(0.75, 0, 0) -- the hero's place, from the lever
local MIDDLE, OPENING = Vector3.New(-10, 1, 0), Vector3.New(0.6, 2, 2.6)
local ARM = Vector3.New(1.1, 2, 5.6) -- of the wall, on both sides of the gate

local left, right, lever -- on the island
local block -- while it is shut
local share = 1 -- how far it is open
local pulled -- ends the hint

local function pull()
    hero.figure:face(lever.position)
    gate.set(not gate.open)
    pulled()
end

local function add_block(place, size) return TerrainHelper.Instance:AddDynamicBlock(Bounds.New(place, size), 0, 0) end

function gate.set(open)
    gate.open = open
    if block then TerrainHelper.Instance:RemoveDynamicBlock(block) end
    block = not open and add_block(MIDDLE, OPENING) or nil
    local figure = hero.figure
    if figure.goal then figure:walk_to(figure.goal, figure.arrived) end -- by the way that there is now
end

function gate.start() pulled = hints.add("Pull the [FFD173]lever[-] at the gate", "island") end

function gate.arrive(map)
    if map ~= "island" then return end
    local object = Engine.SceneObject.Find("Gate").transform
    left, right, lever = object:Find("Left"), object:Find("Right"), object:Find("Lever")
    for _, side in ipairs { -1, 1 } do
        add_block(MIDDLE + Vector3.New(-0.25, 0, side * (OPENING.z + ARM.z) / 2), ARM)
    end
    gate.set(gate.open)
end

function gate.leave() left, right, lever, block = nil, nil, nil, nil end

function gate.update(seconds)
    if not lever then return end
    local step = seconds / SECONDS
    share = gate.open and math.min(share + step, 1) or math.max(share - step, 0)
    local turn = WIDE * share * share * (3 - 2 * share)
    left.localEulerAngles = Vector3.New(0, -turn, 0)
    right.localEulerAngles = Vector3.New(0, 180 + turn, 0)
    lever:Find("Arm").localEulerAngles = Vector3.New(0, 0, LEAN * (2 * share - 1))
end

function gate.tap(at)
    if not lever or not camera.sees(lever, at) then return false end
    mark.hide()
    hero.go(lever.position + STAND, pull)
    return true
end

return gate
