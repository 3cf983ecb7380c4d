-- The visitor's book: a button on the island opens it, and there the player signs, reads who else
-- was here, and sets how the crystals turn.

local visits = require "game/visits"
local widgets = require "game/widgets"
local world = require "game/world"

local book = {}

local GUESTS = { -- the oldest first
    { "Old Tobias", "The pillars were [i]taller[/i] in my day.", "C9C4F0" },
    { "白露", "秋天再来，看[FFB066]满岛金黄[-]。", "9FE8C0" },
    { "Jörg", "Schöne Grüße aus dem [9FD8FF]Norden[-]!", "FFD166" },
    { "云中客", "[58DBE0]水晶[-]在唱歌，你听见了吗？", "B7A4FF" },
    { "Captain Wren", "Came for a day, stayed for [FFD98C]a season[-].", "FF9C6B" },
    { "小林", "风景真好，[FF8FC0]下次带朋友来[-]！", "6FE3E8" },
    { "Mira", "The crystals [u]hum[/u] when the sun is low.", "FF8FC0" },
}
local TOP_SPEED = 4
local OVERSHOOT = 26 -- the easing `Back_EaseOut` of "core/math/tween.h"
local LEFT, RIGHT = UIWidget.Pivot.Left, UIWidget.Pivot.Right
local CARD = Color.New(0.23, 0.22, 0.43)

local opener, window, field, view, rows
local focused -- the field that had the focus a frame ago

-- At the top of the list.
local function add_row(name, words, color)
    local row = widgets.sprite(rows.object, "card", 0, 0, 464, 82, CARD).object
    row.transform.childIndex = 0
    widgets.sprite(row, "gem", -198, 0, 32, 52, color)
    -- Players' names are no markup. One with a character that "characters.txt" lacks is drawn from
    -- the font's file.
    widgets.label(row, name, 26, -166, 17, {
        pivot = LEFT,
        supportEncoding = false,
        color = color,
        effectStyle = UILabel.Effect.Outline,
        effectColor = widgets.NIGHT,
    }, 384)
    widgets.label(row, words, 20, -166, -18, { pivot = LEFT, color = Color.New(0.9, 0.89, 1) }, 384)
end

local function add_signature(signature)
    local words = string.format("was here on visit [FFD98C]%d[-] · 到此一游", signature.visit)
    add_row(signature.name, words, widgets.GOLD)
end

local function show_newest()
    rows:Reposition()
    view:ResetPosition()
end

local function sign()
    local name = field.value:match("^%s*(.-)%s*$")
    field.value = ""
    field.isSelected = name == ""
    if name == "" then return end
    add_signature(visits.sign(name))
    show_newest()
    VLog.Log("The book is signed")
end

local function show(open)
    opener:SetActive(not open)
    window:SetActive(open)
    if not open then return end
    window.transform.localScale = Vector3.New(0.9, 0.9, 1)
    TweenScale.Begin(window, 0.25, Vector3.New(1, 1, 1)).method = OVERSHOOT
end

local function build_heading(page, visit)
    widgets.label(page, "[b]Visitor's Book", 42, 0, 346, {
        applyGradient = true,
        gradientTop = Color.New(1, 0.96, 0.8),
        gradientBottom = Color.New(0.95, 0.66, 0.28),
        effectStyle = UILabel.Effect.Shadow,
        effectDistance = Vector2.New(0, 3),
    })
    widgets.label(page, "访客簿 · 第 " .. visit .. " 次来访", 22, 0, 302, { color = widgets.PALE })
    widgets.sprite(page, "rule", 0, 272)
    widgets.button(widgets.sprite(page, "close", 228, 362), function() show(false) end)
end

local function build_signing(page)
    field = widgets.field(page, "Your name 你的名字", -82, 216, 324)
    field.characterLimit = 20
    widgets.gold_button(page, "Sign 签名", 168, 214, 156, sign)
end

local function build_list(page)
    view, rows = widgets.list(page, -10, -42, 468, 420, 90)
    for _, guest in ipairs(GUESTS) do
        add_row(guest[1], guest[2], WDGTTools.ParseColor(guest[3], 0))
    end
    for _, signature in ipairs(visits.signatures()) do
        add_signature(signature)
    end
    show_newest()
end

local function build_controls(page)
    widgets.sprite(page, "rule", 0, -266)
    widgets.toggle(page, "Crystals turn 水晶旋转", -222, -306, world.turning, function(on)
        world.turning = on
    end)

    local speed = widgets.label(page, "", 30, 244, -360, { pivot = RIGHT, color = widgets.GOLD })
    speed.useArtFont, speed.useBitmapFont = true, true
    speed.FontName = "digits"
    local function set_speed(value)
        world.speed = value * TOP_SPEED
        speed.text = string.format("%.1fx", world.speed)
    end
    widgets.slider(page, -48, -360, 392, world.speed / TOP_SPEED, set_speed)
    set_speed(world.speed / TOP_SPEED)
end

function book.build(visit)
    local root = UIRoot.ActiveMainRoot.object

    local label
    opener, label = widgets.gold_button(widgets.corner(root, UIAnchor.Side.TopRight),
        "Visitor's Book", -176, -66, 290, function() show(true) end)
    widgets.place(label, 28, 3)
    widgets.sprite(opener, "book", -98, 3)

    window = widgets.place(UIPanel.Create(widgets.corner(root, UIAnchor.Side.Right)), -312, 0).object
    window.name = "Book"
    window:GetComponent(UIPanel).depth = 10
    local page = widgets.touchable(widgets.sprite(window, "window", 0, 0, 584, 852))
    build_heading(page, visit)
    build_signing(page)
    build_list(page)
    build_controls(page)
    show(false)
end

-- In every frame: true when the keys belong to a field. The key that takes the focus away
-- may have done so before this runs.
function book.take_keys()
    local typing = focused or UIInput.selection
    focused = UIInput.selection
    if typing == field and Engine.Input.WentDown(Engine.Input.Key.Return) then sign() end
    return typing ~= nil
end

return book
