-- A beast's name shows while the hero is near, and a player's always.
--
--     names.give(figure, "Mira")          over its head, for as long as that figure is there

local herd = require "game/herd"
local hero = require "game/hero"
local hud = require "ui/hud"
local look = require "ui/look"
local studio = require "game/studio"
local widgets = require "ui/widgets"

local names = {}

local NAMES = {
    "Alba", "Bruno", "Clover", "Dusk", "Ember", "Fern", "Ginger", "Hazel", "Iris", "Juniper",
    "Kestrel", "Linden", "Maple", "Nettle", "Olive", "Poppy", "Quill", "Rowan", "Saffron", "Thistle",
    "Umber", "Violet", "Willow", "Yarrow", "Zephyr", "Acorn", "Bramble", "Comfrey", "Daisy", "Elder",
}
local OVER_HEAD = Vector3.New(0, 0.42, 0)
local NEAR, FAR = 2, 3 -- metres: it shows, and goes again
local ABOVE = 84 -- units on the screen

local Type = Aoi.AoiType
local watcher
local ids = {} -- of the beasts, by their numbers
local shown = {} -- labels, likewise
local followed = {} -- by figure: what its name follows, as its own object changes with its looks

local function on_map(figure) return Vector2.New(figure.place.x, figure.place.z) end

local function hide(_, number)
    if shown[number] then Engine.SceneObject.Destroy(shown[number].object) end
    shown[number] = nil
end

local function show(_, number)
    hide(_, number)
    local beast = herd.beasts[number]
    local holder = WDGTTools.AddChild(hud.object)
    UIFollowTarget.Create(holder.transform, beast.model:GetTransform())
    widgets.label(holder, NAMES[number], look.TEXT, 0, ABOVE, widgets.OUTLINED)
    shown[number] = { object = holder, beast = beast }
end

function names.give(figure, name)
    followed[figure] = Engine.SceneObject.New(name)
    followed[figure]:KeepAcrossScenes()
    local holder = WDGTTools.AddChild(hud.object)
    UIFollowTarget.Create(holder.transform, followed[figure].transform)
    widgets.label(holder, name, look.LARGE, 0, 0, {
        supportEncoding = false, -- players write no markup
        color = look.GOLD,
        effectStyle = UILabel.Effect.Outline,
        effectColor = look.NIGHT,
    })
end

local function follow_heads()
    if studio.player and not followed[hero.figure] then names.give(hero.figure, studio.player) end
    for figure, head in pairs(followed) do
        if figure.ready then
            head.transform.position = figure.model:GetBoneByName("Bip_Head").position + OVER_HEAD
        end
    end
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
    follow_heads()
    local aoi = Aoi.GetInstance()
    aoi:EntityUpdate(watcher, on_map(hero.figure))
    for number, beast in ipairs(herd.beasts) do
        if beast.goal then aoi:EntityUpdate(ids[number], on_map(beast)) end
        if shown[number] and shown[number].beast ~= beast then hide(nil, number) end -- another has come
    end
end

return names
