-- A sheet: a window at the right of the screen, with a title and rows of controls. It is filled
-- anew at each opening, and is as high as its rows: up to 860 units fit.
--
--     bar.add("Weather", "cloud", sheet.new("Weather", function(page)
--         page:choice({ "Clear", "Rain" }, chosen, function(number, text) end)
--         page:toggle("Thunder", on, function(on) end)
--         page:slider("Wind", 0.5, function(value) return "what to show beside it" end)
--     end))

local look = require "ui/look"
local widgets = require "ui/widgets"
local windows = require "ui/windows"

local sheet = {}

local WIDTH, GAP = 488, 10 -- of the rows, and between the things in one
local ABOUT = 130 -- of a row, for what it is about
local LEFT, RIGHT = UIWidget.Pivot.Left, UIWidget.Pivot.Right

-- Its `object` is the parent of all rows, with (0, 0) in the middle of its upper edge.
local Page = { WIDTH = WIDTH }
Page.__index = Page

-- Takes a row of that height for widgets of your own, and gives the y of its middle.
function Page:row(height)
    self.bottom, self.half_row = self.bottom - height, nil
    return self.bottom + height / 2
end

function Page:rule() widgets.sprite(self.object, "rule", 0, self:row(32), 464, 16) end

-- One line. Gives the label.
function Page:text(text)
    return widgets.label(self.object, text, look.SMALL, 0, self:row(36), { color = look.PALE }, WIDTH)
end

-- Two that follow each other share a row. Gives the `UIToggle`.
function Page:toggle(text, on, on_change)
    local beside = self.half_row
    local y = beside or self:row(56)
    self.half_row = not beside and y or nil
    return widgets.toggle(self.object, text, beside and 28 or -222, y, on, on_change)
end

-- At the left of a row.
function Page:caption(text, y) widgets.label(self.object, text, look.TEXT, -244, y, { pivot = LEFT }, ABOUT - GAP) end

-- From 0 to 1. `on_change` is also called at once, and may return a text for the value.
function Page:slider(text, value, on_change)
    local y = self:row(56)
    self:caption(text, y)
    local shown = widgets.label(self.object, "", look.TEXT, 244, y, { pivot = RIGHT, color = look.GOLD })
    local function changed(new) shown.text = on_change(new) or "" end
    changed(value)
    return widgets.slider(self.object, 22, y, 244, value, changed), shown
end

-- What comes before them takes that much of the row.
local function share_row(page, count, make, before)
    local y, width = page:row(80), (WIDTH + GAP - before) / count
    local made = {}
    for i = 1, count do made[i] = make(i, (i - (count + 1) / 2) * width + before / 2, y, width - GAP) end
    return made
end

-- Side by side: page:buttons({ "Play", play }, { "Stop", stop }). Gives their labels.
function Page:buttons(...)
    local all = { ... }
    return unpack(share_row(self, #all, function(i, x, y, width)
        return select(2, widgets.gold_button(self.object, all[i][1], x, y, width, all[i][2]))
    end, 0))
end

-- Buttons of which one is chosen, by its number. What they are about may be left out.
function Page:choice(texts, chosen, on_choice, about)
    local buttons
    local function mark(number)
        for i, button in ipairs(buttons) do widgets.set_gold(button, i == number) end
    end
    buttons = share_row(self, #texts, function(i, x, y, width)
        return (widgets.gold_button(self.object, texts[i], x, y, width, function()
            mark(i)
            on_choice(i, texts[i])
        end))
    end, about and ABOUT or 0)
    if about then self:caption(about, self.bottom + 40) end
    mark(chosen)
end

-- A window for `bar.add` or `windows.show`. `closed` may be left out.
function sheet.new(title, fill, closed)
    local frame
    return windows.new {
        layout = "sheet",
        fill = function(object)
            frame = widgets.find(object, "Corner/Frame", UISprite)
            widgets.button(widgets.find(frame, "Close", UISprite), windows.close)
            widgets.title(frame.object, title, 0, -66)
            local page = setmetatable({ object = frame.object, bottom = -94 }, Page)
            page:rule()
            fill(page)
            frame.height = 40 - page.bottom
        end,
        shown = function() widgets.pop_up(frame.object) end,
        closed = closed,
    }
end

return sheet
