-- A herd grazes around the shrines of the island. Its beasts are baked, so all of them are one
-- draw. A tapped one is outlined.
--
--     for _, beast in ipairs(herd.within(1.5, point)) do     figures, see "game/figures"
--         herd.startle(beast, point)                         it runs from there
--         herd.replace(beast)                                it goes, and another comes to its home
--     end

local figures = require "game/figures"
local hints = require "ui/hints"
local look = require "ui/look"

local herd = { beasts = {} } -- and the `chosen` one

local COUNT = 30
local INNER, OUTER = 6.8, 9 -- the pasture is a ring
local ROAM = 0.7 -- so far a beast strays from its home
local STROLL, FLIGHT = 0.35, 2 -- metres in a second

local tapped -- ends the hint

-- The same in every run, unlike `math.random`, which other themes draw from too.
local seed = 11
local function between(least, most)
    seed = seed * 16807 % 2147483647
    return least + (most - least) * seed / 2147483647
end

local function direction(arc) return Vector3.New(math.sin(arc), 0, math.cos(arc)) end
local function any_direction() return direction(between(0, 2 * math.pi)) end

local function choose(beast)
    if herd.chosen then herd.chosen.model:ConstantHighLightOff() end
    herd.chosen = beast ~= herd.chosen and beast or nil
    if herd.chosen then beast.model:ConstantHighLightOn(look.GOLD) end
    tapped()
end

-- A device that can't play baked clips gets beasts with bones.
local function beast_look()
    if not HardWareQuality.SupportAnimationInstance() then return figures.look("beast", "body") end
    local baked = VisualPropertyInfo.New()
    baked:setPrefabName("model/characters/beast_baked.kessab")
    return baked
end

local function add(number, home)
    local size = number % 5 == 0 and 0.36 or between(0.48, 0.6) -- every fifth is a calf
    local beast = figures.new(figures.Type.Monster, beast_look(), home, any_direction(), function(beast)
        beast.model:SetScale(size)
        beast.model:GetCircleShadowObjTrans().localScale = Vector3.New(1.7 * size, 1, 1.7 * size)
    end)
    beast.number, beast.home, beast.size, beast.tapped = number, home, size, choose
    beast.tall = size * 1.5
    beast.resting, beast.patience = number % 4 == 0 and "stat" or "graze", between(1, 9)
    herd.beasts[number] = beast
end

local function send(beast, point, speed)
    beast.speed, beast.pace = speed, speed / beast.size
    beast.patience = between(5, 12)
    beast:walk_to(point)
end

function herd.within(reach, point)
    local found = {}
    for _, beast in ipairs(herd.beasts) do
        if beast.ready and beast.place:Distance(point) <= reach then table.insert(found, beast) end
    end
    return found
end

function herd.startle(beast, from)
    beast.resting = "stat"
    send(beast, beast.place + (beast.place - from):Normalized(), FLIGHT)
end

function herd.replace(beast)
    if herd.chosen == beast then herd.chosen = nil end
    beast:destroy()
    add(beast.number, beast.home)
end

function herd.start() tapped = hints.add("Tap a [FFD173]beast[-] of the herd", "island") end

function herd.arrive(map)
    if map ~= "island" then return end
    for number = 1, COUNT do
        local arc = (number + between(-0.25, 0.25)) / COUNT * 2 * math.pi
        local row = number % 2 == 0 and between(0, 0.25) or between(0.75, 1)
        add(number, direction(arc) * (INNER + (OUTER - INNER) * row))
    end
end

function herd.leave()
    for _, beast in ipairs(herd.beasts) do beast:destroy() end
    herd.beasts, herd.chosen = {}, nil
end

function herd.update(seconds)
    if figures.still then return end
    for _, beast in ipairs(herd.beasts) do
        beast.patience = beast.patience - seconds
        if beast.patience < 0 then
            beast.resting = between(0, 1) < 0.75 and "graze" or "stat"
            send(beast, beast.home + any_direction() * between(ROAM / 2, ROAM), STROLL)
        end
    end
end

return herd
