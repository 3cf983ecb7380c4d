-- The visitor's book: there the player leaves a few words, reads who else was here, and sets how the
-- crystals turn.

local bar = require "ui/bar"
local hints = require "ui/hints"
local look = require "ui/look"
local say = require("ui/language").say
local sheet = require "ui/sheet"
local studio = require "game/studio"
local visits = require "game/visits"
local widgets = require "ui/widgets"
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
local LEFT = UIWidget.Pivot.Left

local field, view, rows
local signed -- ends the hint

-- At the top of the list. Only the guests' words have markup.
local function add_row(name, words, color, is_players)
    local row = widgets.sprite(rows.object, "card", 0, 0, 464, 82, look.CARD).object
    row.transform.childIndex = 0
    widgets.sprite(row, "gem", -198, 0, 32, 52, color)
    -- A text with a character that "characters.txt" lacks is drawn from the font's file.
    widgets.label(row, name, look.LARGE, -166, 17, {
        pivot = LEFT,
        supportEncoding = false,
        color = color,
        effectStyle = UILabel.Effect.Outline,
        effectColor = look.NIGHT,
    }, 384)
    widgets.label(row, words, look.SMALL, -166, -18, {
        pivot = LEFT,
        supportEncoding = not is_players,
        color = look.WHITE,
    }, 384)
end

local function add_signature(signature) add_row(signature.name, signature.words or "", look.GOLD, true) end

local function show_newest()
    rows:Reposition()
    view:ResetPosition()
end

local function sign()
    local words = widgets.typed(field)
    if not words then return end
    field.value = ""
    add_signature(visits.sign(studio.player, words))
    show_newest()
    signed()
    VLog.Log("The book is signed")
end

local function build_signing(page)
    local y = page:row(84)
    field = widgets.field(page.object, "A few words", -82, y + 2, 324, sign)
    field.characterLimit = 40
    widgets.gold_button(page.object, "Sign", 168, y, 156, sign)
end

local function build_list(page)
    view, rows = widgets.list(page.object, -10, page:row(360), 468, 360, 90)
    for _, guest in ipairs(GUESTS) do
        add_row(guest[1], guest[2], WDGTTools.ParseColor(guest[3], 0))
    end
    for _, signature in ipairs(visits.signatures()) do
        add_signature(signature)
    end
    show_newest()
end

local function build_controls(page)
    page:toggle("Crystals turn", world.turning, function(on) world.turning = on end)
    local _, speed = page:slider("Speed", world.speed / TOP_SPEED, function(value)
        world.speed = value * TOP_SPEED
        return string.format("%.1fx", world.speed)
    end)
    speed.useArtFont, speed.useBitmapFont = true, true
    speed.FontName = "digits"
end

function book.start()
    signed = hints.add("Open the [FFD173]Book[-], and sign it")
    bar.add("Book", "book", sheet.new("Visitor's Book", function(page)
        page:text(say("This is your visit %d", visits.count()))
        build_signing(page)
        build_list(page)
        page:rule()
        build_controls(page)
    end))
end

return book
