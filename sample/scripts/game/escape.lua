-- The escape key leaves a field, or else closes the screen, or else quits.

local widgets = require "ui/widgets"
local windows = require "ui/windows"

local escape = {}

function escape.update()
    if not Engine.Input.WentDown(Engine.Input.Key.Escape) or widgets.is_typing() then return end
    if not windows.close() then Engine.Application.Quit() end
end

return escape
