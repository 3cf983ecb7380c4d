-- The ranking: 10,000 visitors in a list that has widgets for a few of them only. Their portraits
-- are packed into the dynamic atlas as they are shown.

local crystals = require "game/crystals"
local look = require "ui/look"
local say = require("ui/language").say
local studio = require "game/studio"
local widgets = require "ui/widgets"

local ranking = {}

local VISITORS, PORTRAITS = 10000, 16
local ROW, SHOWN = Vector2.New(792, 86), 5
local FIRST_NAMES = { "Tobias", "Mira", "Wren", "Jörg", "Noor", "Ada", "Kofi", "Lin", "Inès", "Ravi",
    "Sol", "Yuki", "Bram" }
local BYNAMES = { "the Bold", "of the Dunes", "Gullfriend", "the Early", "Shellseeker", "of the North",
    "Lampkeeper", "the Quiet", "Tidewalker", "Applepicker", "the Lucky" }
local MEDALS = { look.GOLD, Color.New(0.85, 0.9, 1), Color.New(0.95, 0.6, 0.4) }
local OWN_CARD = Color.New(0.42, 0.33, 0.62)

-- A real game would ask its server.
local function light_at(rank) return math.floor(250000 / (rank + 24)) - 24 end

local function own_rank()
    return math.max(1, math.min(math.ceil(250000 / (crystals.light + 24) - 24), VISITORS))
end

local function fill_row(row, index, card, place, portrait, name, score)
    local rank = index + 1
    local own = rank == own_rank()
    card.color = own and OWN_CARD or look.CARD
    place.text, place.color = tostring(rank), MEDALS[rank] or look.PALE
    portrait:ChangeSprite("visitor" .. index % PORTRAITS + 1, "Dynamic/portraits")
    name.text = own and studio.player
        or FIRST_NAMES[index % #FIRST_NAMES + 1] .. " " .. BYNAMES[index % #BYNAMES + 1]
    score.text = tostring(own and crystals.light or light_at(rank))
end

function ranking.build(page)
    local list = UIScrollViewSystem.Create(widgets.find(page, "List"),
        Vector2.New(ROW.x, SHOWN * ROW.y), ROW, VISITORS, UIScrollViewSystem.Movement.Vertical,
        widgets.find(page, "Row"), fill_row,
        "Card|UISprite:Rank|UILabel:Portrait|UITexture:Name|UILabel:Score|UILabel", 1, false)
    list.object:GetComponent(UIPanel).depth = 11

    local function add_button(text, x, on_click)
        widgets.set_gold(widgets.gold_button(page, text, x, -262, 252, on_click), false)
    end
    add_button("The first", -266, function() list:MoveToMin() end)
    add_button("Your place", 0, function() list:MoveTo(math.max(own_rank() - 3, 0)) end)
    add_button("The last", 266, function() list:MoveToMax() end)
end

return ranking
