-- A tapped crystal gives some of its light, as a number that floats up from it. The upper right corner
-- tells how much that is by now.

local hints = require "ui/hints"
local hud = require "ui/hud"
local look = require "ui/look"
local memory = require "game/memory"
local widgets = require "ui/widgets"
local world = require "game/world"

local crystals = {
    light = 0, -- gathered so far, also on earlier visits
    on_tap = {}, -- functions that get the crystal's transform
}

-- From times and values in turn.
local function curve(...)
    local numbers, made = { ... }, Engine.Curve.New()
    for i = 1, #numbers, 2 do made:AddKey(Engine.CurveKey.New(numbers[i], numbers[i + 1])) end
    return made
end

local SECONDS = 1.2
local RISE = curve(0, 30, SECONDS, 150)
local POP = curve(0, 0.4, 0.15, 1.3, 0.35, 1)
local FADE = curve(0.7, 1, SECONDS, 0)

local saved
local tapped -- ends the hint
local total -- the label in the corner

local function float_up(text, crystal)
    local holder = WDGTTools.AddChild(hud.object)
    UIFollowTarget.Create(holder.transform, crystal)
    local label = widgets.label(holder, "[b]" .. text, look.TITLE, 0, 0, widgets.OUTLINED)
    label.color = look.GOLD
    HUDText.begin(label.object, SECONDS, nil, RISE, POP, FADE, function()
        Engine.SceneObject.Destroy(holder)
    end)
end

local function build_total()
    local corner = widgets.corner(hud.object, UIAnchor.Side.TopRight)
    local plate = widgets.sprite(corner, "card", -112, -62, 140, 48, look.NIGHT)
    plate.alpha = 0.85
    widgets.sprite(plate.object, "gem", -44, 0, 20, 34, look.GOLD)
    total = widgets.label(plate.object, tostring(crystals.light), look.LARGE, 14, 1, { color = look.GOLD })
end

function crystals.arrive()
    if not total then build_total() end
end

function crystals.start()
    saved = memory.open("crystals")
    crystals.light = saved.light or 0
    tapped = hints.add("Tap a [FFD173]crystal[-] to gather its light", "island")
end

function crystals.tap(at)
    local crystal, number = world.crystal_at(at)
    if not crystal then return false end
    local light = 5 * number
    crystals.light = crystals.light + light
    saved.light = crystals.light
    memory.save()
    total.text = tostring(crystals.light)
    widgets.pop_up(total.object)
    float_up("+" .. light, crystal)
    tapped()
    for _, listener in ipairs(crystals.on_tap) do listener(crystal) end
    return true
end

return crystals
