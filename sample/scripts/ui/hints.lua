-- The line at the bottom of the screen. It tells what the player hasn't tried yet, one by one, while
-- no window is open and there is no notice.
--
--     local tried = hints.add("Tap a [FFD173]crystal[-]")     in a theme's `start`
--     tried()                                                 when the player has done so
--     hints.add("Pull the [FFD173]lever[-]", "island")        it is only on that map

local look = require "ui/look"
local notice = require "ui/notice"
local say = require("ui/language").say
local widgets = require "ui/widgets"
local windows = require "ui/windows"

local hints = {} -- `here` is the present map

local SHOWN_FOR = 12 -- seconds, then the next has its turn

local waiting = {} -- { text, map }: the first one of this map shows
local plate, label, shown
local age = 0

function hints.add(text, map)
    local hint = { text = text, map = map }
    table.insert(waiting, hint)
    return function()
        for i, other in ipairs(waiting) do
            if other == hint then table.remove(waiting, i) end
        end
    end
end

-- The number of the one that can be tried here first.
local function first_of_here()
    for i, hint in ipairs(waiting) do
        if not hint.map or hint.map == hints.here then return i end
    end
end

function hints.build(sprite)
    plate, label = sprite, widgets.label(sprite.object, "", look.TEXT, 0, 1)
    plate.alpha = 0
end

function hints.update(seconds)
    age = age + seconds
    local first = first_of_here()
    if first and age > SHOWN_FOR then
        age = 0
        table.insert(waiting, table.remove(waiting, first))
        first = first_of_here()
    end
    local is_free = not windows.current() and not notice.is_telling()
    local text = is_free and first and say(waiting[first].text)
    if text == shown then return end
    shown, age = text, 0
    label.text = text or ""
    plate.width = label.width + 56
    plate.alpha = shown and 0.85 or 0
end

return hints
