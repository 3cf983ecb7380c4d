-- The player's name stands over the hero's head, and a beast's shows while he is near.

local herd = require "game/herd"
local hero = require "game/hero"
local look = require "ui/look"
local studio = require "game/studio"
local tags = require "game/tags"

local names = {}

local NAMES = {
    "Alba", "Bruno", "Clover", "Dusk", "Ember", "Fern", "Ginger", "Hazel", "Iris", "Juniper",
    "Kestrel", "Linden", "Maple", "Nettle", "Olive", "Poppy", "Quill", "Rowan", "Saffron", "Thistle",
    "Umber", "Violet", "Willow", "Yarrow", "Zephyr", "Acorn", "Bramble", "Comfrey", "Daisy", "Elder",
}
local NEAR, FAR = 2, 3 -- metres: it shows, and goes again

local Type = Aoi.AoiType
local watcher
local ids = {} -- of the beasts, by their numbers
local shown = {} -- tags, likewise
local own -- the player's

local function on_map(figure) return Vector2.New(figure.place.x, figure.place.z) end

local function hide(_, number)
    if shown[number] then shown[number]:remove() end
    shown[number] = nil
end

local function show(_, number)
    hide(_, number)
    shown[number] = tags.new(herd.beasts[number], NAMES[number], { rank = tags.BEAST, color = look.PALE })
end

function names.start()
    local aoi = Aoi.GetInstance()
    aoi:SetRadis(Type.NPC, NEAR, FAR)
    aoi:RegisterEnterCallBack(Type.NPC, show)
    aoi:RegisterLeaveCallBack(Type.NPC, hide)
    aoi:SetEnable(true)
end

function names.arrive()
    local aoi = Aoi.GetInstance()
    watcher = aoi:AddEntity(true, Type.MainRole, 1, on_map(hero.figure))
    for number, beast in ipairs(herd.beasts) do
        ids[number] = aoi:AddEntity(false, Type.NPC, number, on_map(beast))
    end
end

function names.leave()
    Aoi.GetInstance():ClearAll()
    for number in pairs(shown) do hide(nil, number) end
end

function names.update()
    if not own and studio.player and hero.figure.ready then
        own = tags.new(hero.figure, studio.player, { rank = tags.HERO, color = look.GOLD, size = look.TEXT })
    end
    local aoi = Aoi.GetInstance()
    aoi:EntityUpdate(watcher, on_map(hero.figure))
    for number, beast in ipairs(herd.beasts) do
        if beast.goal then aoi:EntityUpdate(ids[number], on_map(beast)) end
        if shown[number] and shown[number].figure ~= beast then hide(nil, number) end -- another has come
    end
end

return names
