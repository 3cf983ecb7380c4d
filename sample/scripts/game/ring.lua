-- A ring of light turns at the first shrine. Tap it: the hero steps into it, and the story begins.

local effects = require "game/effects"
local figures = require "game/figures"
local hero = require "game/hero"
local hints = require "ui/hints"
local mark = require "game/mark"
local story = require "game/story"
local world = require "game/world"

local ring = {} -- and whether it is `ready`

local RADIUS, STEP_IN = 1.5, 1.25 -- from its middle

local shrine, light -- its place, and its effect
local touched -- ends the hint

local function begin_story()
    mark.hide()
    touched()
    story.play()
end

local function on_mark(point)
    if not shrine or point:Distance(shrine) > RADIUS then return end
    hero.go(shrine + (hero.figure.place - shrine):ClampMagnitude(STEP_IN), begin_story)
end

function ring.start()
    table.insert(mark.on_set, on_mark)
    touched = hints.add("Tap the [FFD173]ring of light[-] for its story", "island")
end

function ring.arrive(map)
    if map ~= "island" then return end
    shrine = world.crystal(1).parent.position
    light = effects.loop("shrine_ring", shrine, function() ring.ready = true end)
end

function ring.leave()
    if light then light:Destroy() end
    shrine, light, ring.ready = nil, nil, false
end

function ring.update()
    if light then light:SetPlaySpeed(figures.still and 0 or 1) end
end

return ring
