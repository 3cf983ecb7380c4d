-- The island's journal: two windows that appear together. The left one has the tabs and a view of
-- the sea, the right one a page for each tab.

local bag = require "game/journal/bag"
local bar = require "ui/bar"
local chat = require "game/journal/chat"
local hints = require "ui/hints"
local ranking = require "game/journal/ranking"
local say = require("ui/language").say
local widgets = require "ui/widgets"
local windows = require "ui/windows"

local journal = {}

-- `name` is also that of its page in the layout. `build` fills the page when it is first shown.
local TABS = {
    { name = "Bag", heading = "What you have found on the island", build = bag.build },
    { name = "Ranking", heading = "Who has gathered the most light", build = ranking.build },
    { name = "Chat", heading = "What the visitors say", build = chat.build },
    { name = "Tale", heading = "How it all began" },
}

local chosen = TABS[1]
local left, right -- the windows' objects
local buttons, built = {}, {} -- by tab
local opened -- ends the hint

-- Either window may be there first.
local function choose(tab)
    chosen = tab
    for other, button in pairs(buttons) do widgets.set_gold(button, other == tab) end
    if not right then return end
    for _, other in ipairs(TABS) do widgets.find(right, other.name):SetActive(other == tab) end
    widgets.find(right, "Heading", UILabel).text = say(tab.heading)
    if tab.build and not built[tab] then tab.build(widgets.find(right, tab.name)) end
    built[tab] = true
end

-- The gull is no widget: the helper puts it between the sky and the lighthouse, and clips it.
local function call_the_gull()
    local window = left
    SkeletalAnimLoader.LoadSkeletalAnim("gull", function(gull)
        if left ~= window then return Engine.SceneObject.Destroy(gull) end -- closed meanwhile
        gull.transform:SetParent(widgets.find(window, "View/Flight").transform, false)
        UIDepthHelper.Begin(gull, false).depth = 1
    end)
end

local tabs = windows.new {
    layout = "journal_tabs",
    atlases = { "seaside" },
    fill = function(object)
        left = object
        widgets.title(left, "Journal", 0, 286)
        for i, tab in ipairs(TABS) do
            buttons[tab] = widgets.gold_button(left, tab.name, 0, 66 - 84 * i, 304, function()
                choose(tab)
            end)
        end
        choose(chosen)
    end,
    shown = call_the_gull,
    closed = function() left, buttons = nil, {} end,
}

local pages = windows.new {
    layout = "journal",
    atlases = { "faces" },
    icons = { "items" },
    fill = function(object)
        right = object
        widgets.button(widgets.find(right, "Close", UISprite), windows.close)
        choose(chosen)
    end,
    shown = function() opened() end,
    closed = function()
        right, built = nil, {}
        bag.forget()
        chat.forget()
    end,
}

function journal.turn_to(name)
    for _, tab in ipairs(TABS) do
        if tab.name == name then choose(tab) end
    end
end

function chat.on_link(item)
    journal.turn_to("Bag")
    bag.show(item)
end

function journal.open() windows.show(tabs, pages) end

function journal.start()
    SkeletalAnimLoader.LoadManifest()
    opened = hints.add("Look into the island's [FFD173]Journal[-]")
    bar.add("Journal", "journal", tabs, pages)
end

return journal
