-- The first screen. Over the island the player tells a name: the game server hears it, it stands over
-- the hero's head, and signs the visitor's book.

local camera = require "game/camera"
local hud = require "ui/hud"
local look = require "ui/look"
local opening = require "game/opening"
local studio = require "game/studio"
local widgets = require "ui/widgets"
local windows = require "ui/windows"

local login = {}

local FAR, NEAR = 19, camera.distance -- the camera's distance, until the game begins and then

local window, field

local function enter()
    local name = widgets.typed(field)
    if not name then return end
    field:SaveValue()
    windows.close()
    hud.object:SetActive(true)
    camera.distance = NEAR
    camera.stand(118, 13)
    studio.join(name)
    opening.play()
end

local function fill(object)
    widgets.title(widgets.corner(object, UIAnchor.Side.Top), "Crystal Island", 0, -120, look.LOGO)
    local frame = widgets.find(object, "Bottom/Frame")
    widgets.label(frame, "What are you called?", look.HEADING, 0, 58)
    field = widgets.field(frame, "Your name", -94, -30, 348, enter)
    field.characterLimit = 10 -- of up to three bytes each
    field.savedAs = "player" -- the client fills it in at the next start
    widgets.gold_button(frame, "Enter", 180, -32, 180, enter)
end

window = windows.new {
    layout = "login",
    fill = fill,
    closed = function() field = nil end,
    back = function() return false end, -- there is nothing behind it
}

function login.enter()
    login.enter = nil -- only on the first map
    if not windows.can_open(window) then return end -- then one plays without a name
    hud.object:SetActive(false)
    camera.distance = FAR
    camera.stand(100, 27)
    windows.show(window)
end

-- Whoever is known needs only the return key. A field that has the focus hears it by itself.
function login.update()
    if field and not UIInput.selection and Engine.Input.WentDown(Engine.Input.Key.Return) then enter() end
end

return login
