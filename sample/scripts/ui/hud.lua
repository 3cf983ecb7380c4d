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

-- There is no game without it.
function hud.open(when_shown)
    local window = windows.new { layout = "hud", fill = fill, shown = when_shown }
    local function try()
        if windows.can_open(window) then return windows.open(window) end
        AskOnPlatformView("scene_error", "try_again", nil, try)
    end
    try()
end

function hud.update(seconds)
    widgets.update()
    if not hud.object then return end
    bar.update()
    notice.update(seconds)
    hints.update(seconds)
end

return hud
