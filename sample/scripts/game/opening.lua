-- The game's first seconds, after the login: it fades in, and a circle closes on a crystal.

local camera = require "game/camera"
local look = require "ui/look"
local world = require "game/world"

local opening = {} -- and whether it has `ended`

local WIDE, NARROW = 1600, 130 -- the circle's radius

-- In the UI's units, from the middle of the screen.
local function seen_at(point)
    local pixel = camera.main:WorldToScreen(point)
    local ui = GameUIManager.instance
    local place = ui.uiRoot.transform:PointToLocal(ui.camera:ScreenToWorld(pixel))
    return Vector2.New(place.x, place.y)
end

local function point_out_a_crystal()
    local center = seen_at(world.crystal(1).position)
    local function circle(seconds, from, to, stay, ended)
        UIFocusToCirclePanel.BeginFocus():Init(seconds, from, to, center, 0.65, look.NIGHT, stay, ended)
    end
    circle(0.8, WIDE, NARROW, 0.7, function()
        world.held = false
        circle(0.4, NARROW, WIDE, 0.01, function() opening.ended = true end)
    end)
end

function opening.play()
    world.held = true -- or the crystal would leave the circle
    UIFadeInOutPanel.BeginFade():Init(0.8, look.NIGHT, UIFadeInOutPanel.FADEMODE.FADE_OUT,
        point_out_a_crystal)
end

return opening
