-- The island's beast with the saddle. Tap it, and the hero walks there and mounts; tap either, and he gets off.

local figures = require "game/figures"
local hero = require "game/hero"
local hints = require "ui/hints"
local mark = require "game/mark"

local mount = {} -- and its `figure`, on the island

local SHADE = Vector3.New(1.6, 1, 1.6) -- the size of its circle shadow
local STIRRUP = 0.7 -- metres from its side

local ridden -- ends the hint

local function is_ridden() return hero.gait == "ride" end

local function beside()
    local side = Vector3.up:Cross(mount.figure.facing)
    if side:Dot(mount.figure.place) > 0 then side = -side end -- towards the island's middle
    return mount.figure.place + side * STIRRUP
end

-- From then on, the rider's model moves and turns both.
local function get_on()
    hero.figure:put(mount.figure.place, mount.figure.facing)
    if not hero.figure.model:BindMount(mount.figure.model, Vector3.zero) then return end
    hero.figure.model:OpenCircleShadow(false)
    hero.set_gait("ride")
    ridden()
end

local function get_off()
    hero.figure:stop()
    hero.figure.model:UnBindMount()
    hero.figure.model:OpenCircleShadow(true)
    hero.set_gait("walk")
    mount.figure.resting = "stat"
    hero.figure:walk_to(beside())
end

-- Unless somebody rides it.
function mount.wait_at(place, facing)
    if is_ridden() or not mount.figure.ready then return end
    mount.figure:put(place, facing)
end

function mount.start()
    local greet = hero.figure.tapped
    function hero.figure:tapped()
        if is_ridden() then mount.figure:tapped() else greet(self) end
    end
    ridden = hints.add("Tap the beast with the [FFD173]saddle[-] to ride it", "island")
end

function mount.arrive(map)
    if map ~= "island" then return end
    mount.figure = figures.new(figures.Type.Mount, figures.look("beast", "body", "saddle"),
        Vector3.New(2, 0, 0.2), Vector3.New(-0.6, 0, 0.8),
        function(figure) figure.model:GetCircleShadowObjTrans().localScale = SHADE end)
    mount.figure.pace = 2.2
    function mount.figure.tapped()
        mark.hide()
        if is_ridden() then get_off() else hero.go(beside(), get_on) end
    end
end

function mount.leave()
    if is_ridden() then get_off() end
    if mount.figure then mount.figure:destroy() end
    mount.figure = nil
end

function mount.update()
    if not is_ridden() then return end
    local figure, rider = mount.figure, hero.figure
    figure.place, figure.facing, figure.resting = rider.place, rider.facing, rider.goal and "walk" or "stat"
end

return mount
