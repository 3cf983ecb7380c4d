-- The player's name stands over the hero's head, and a beast's shows while he is near.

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
local OVER_HEAD = Vector3.New(0, 0.58, 0)
local NEAR, FAR = 2, 3 -- metres: it shows, and goes again
local ABOVE = 84 -- units on the screen

local Type = Aoi.AoiType
local watcher
local ids = {} -- of the beasts, by their numbers
local shown = {} -- labels, likewise
local head -- what the hero's name follows: his own object changes with his looks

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
    widgets.label(holder, NAMES[number], look.SMALL, 0, ABOVE, widgets.OUTLINED).color = look.PALE
    shown[number] = { object = holder, beast = beast }
end

local function name_hero()
    head = Engine.SceneObject.New("Head")
    head:KeepAcrossScenes()
    local holder = WDGTTools.AddChild(hud.object)
    UIFollowTarget.Create(holder.transform, head.transform)
    widgets.label(holder, studio.player, look.LARGE, 0, 0, widgets.NAME).color = look.GOLD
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
    if not head and studio.player then name_hero() end
    if head and hero.figure.ready then
        head.transform.position = hero.figure.model:GetBoneByName("Bip_Head").position + OVER_HEAD
    end
    local aoi = Aoi.GetInstance()
    aoi:EntityUpdate(watcher, on_map(hero.figure))
    for number, beast in ipairs(herd.beasts) do
        if beast.goal then aoi:EntityUpdate(ids[number], on_map(beast)) end
        if shown[number] and shown[number].beast ~= beast then hide(nil, number) end -- another has come
    end
end

return names
