-- The bag: a list of columns with three icons each, which comes to rest on a whole column.

local say = require("ui/language").say
local widgets = require "ui/widgets"

local bag = {}

local KINDS = { -- each colour of a kind has an icon, such as "blue_crystal"
    { "crystal", "It hums when the sun is low.", "blue violet red green golden" },
    { "potion", "Tastes of seaweed, works all the same.", "red blue green violet" },
    { "shell", "Hold it to your ear: someone is humming.", "pink white golden" },
    { "key", "No door on the island has a lock.", "golden silver" },
    { "feather", "The gull won't miss it.", "white blue red" },
    { "apple", "From the trees that the gull planted.", "red green golden" },
    { "coin", "Good for one trip on the ferry.", "golden silver" },
    { "fish", "It was bigger when you caught it.", "blue golden pink" },
    { "mushroom", "Grows in the shade of the pillars.", "red brown" },
    { "ring", "A splinter of crystal, set in gold.", "red blue green" },
}
local SLOT, ROWS, COLUMNS = 132, 3, 6

local items = {}
for _, kind in ipairs(KINDS) do
    for color in kind[3]:gmatch("%a+") do
        table.insert(items, {
            icon = color .. "_" .. kind[1],
            name = color:gsub("^.", string.upper) .. " " .. kind[1],
            words = kind[2],
            count = #items * #items % 23 + 1,
        })
    end
end

local list, card
local chosen = items[1]

local function choose(item)
    chosen = item
    widgets.find(card, "Icon", UITexture):ChangeSprite(item.icon, "items")
    widgets.find(card, "Name", UILabel).text = say(item.name)
    widgets.find(card, "Words", UILabel).text = say(item.words)
    list:UpdateAll()
end

-- A few copies of the column show all items in turn, so each time everything is set.
local function fill_column(column, index)
    for row = 1, ROWS do
        local slot, item = column.transform:Child(row - 1).object, items[index * ROWS + row]
        widgets.find(slot, "Icon", UITexture):ChangeSprite(item.icon, "items")
        widgets.find(slot, "Count", UILabel).text = tostring(item.count)
        widgets.find(slot, "Mark"):SetActive(item == chosen)
        UIEventListener.Get(slot).on_click = function() choose(item) end
    end
end

function bag.build(page)
    local column = widgets.find(page, "Column")
    for row = 1, ROWS do
        local slot = Engine.SceneObject.Copy(widgets.find(page, "Slot"), column.transform)
        widgets.place(slot, 0, (2 - row) * SLOT):SetActive(true)
    end
    list = UIScrollViewContent.CreateScrollView(widgets.find(page, "List"),
        Vector2.New(COLUMNS * SLOT, ROWS * SLOT), Vector2.New(SLOT, ROWS * SLOT), #items / ROWS,
        UIScrollView.Movement.Horizontal, column, fill_column, "", false, false)
    list.object:GetComponent(UIPanel).depth = 11
    list.autoDock = true
    card = widgets.find(page, "Card")
    choose(chosen)
end

-- Slides to the item with that icon, and chooses it.
function bag.show(icon)
    for i, item in ipairs(items) do
        if item.icon == icon then
            choose(item)
            list:MoveTo(math.min(math.floor((i - 1) / ROWS), #items / ROWS - COLUMNS), true)
        end
    end
end

function bag.forget() list, card = nil, nil end

return bag
