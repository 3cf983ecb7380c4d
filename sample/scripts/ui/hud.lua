-- The window that is always open: the bar of buttons, the line of hints and the notices.

local bar = require "ui/bar"
local hints = require "ui/hints"
local notice = require "ui/notice"
local widgets = require "ui/widgets"
local windows = require "ui/windows"

local hud = {} -- and its `object`, once that is there

local function fill(object)
    hud.object = object
    bar.build(widgets.find(object, "Bar"), widgets.find(object, "Actions"))
    hints.build(widgets.find(object, "Bottom/Hint", UISprite))
    notice.build(object)
end

function hud.open(when_shown)
    windows.open(windows.new { layout = "hud", fill = fill, shown = when_shown })
end

function hud.update(seconds)
    widgets.update()
    if not hud.object then return end
    bar.update()
    hints.update(seconds)
end

return hud
