-- What the player should know right now, at the bottom of the screen and above all windows. No hint
-- shows meanwhile.
--
--     notice.tell("court", "The court is on its way: 40%")     by a key of the theme's own
--     notice.tell("court")                                     that is over
--     notice.tell("court", "It can't be reached", 4)           for so many seconds

local look = require "ui/look"
local say = require("ui/language").say
local widgets = require "ui/widgets"

local notice = {}

local DEPTH = 60
local UP = 42 -- units from the lower edge

local texts = {} -- in the order that they came: { key = "court", text = "...", left = seconds or nil }
local plate, label

local function show()
    if not plate then return end
    local lines = {}
    for i, told in ipairs(texts) do lines[i] = say(told.text) end
    label.text = table.concat(lines, "\n")
    plate:SetDimensions(label.width + 56, label.height + 20)
    plate.alpha = #lines > 0 and 0.9 or 0
end

function notice.tell(key, text, seconds)
    for i, told in ipairs(texts) do
        if told.key == key then
            told.left = seconds
            if told.text == text then return end
            table.remove(texts, i)
            break
        end
    end
    if text then table.insert(texts, { key = key, text = text, left = seconds }) end
    show()
end

function notice.update(seconds)
    for i = #texts, 1, -1 do
        local told = texts[i]
        told.left = told.left and told.left - seconds
        if told.left and told.left < 0 then notice.tell(told.key) end
    end
end

function notice.is_telling() return #texts > 0 end

function notice.build(parent)
    local panel = UIPanel.Create(widgets.corner(parent, UIAnchor.Side.Bottom))
    panel.depth = DEPTH
    plate = widgets.sprite(panel.object, "card", 0, UP, 100, 44, look.NIGHT)
    label = widgets.label(plate.object, "", look.TEXT, 0, 1, { color = look.GOLD })
    show()
end

return notice
