-- The bar of buttons at the top of the screen, and the hero's at its lower right, while no window has
-- that place. A theme joins them in its `start`. The icons are the sprites "icon_..." of the atlas
-- "common".
--
--     bar.add("Weather", "cloud", window)            opens and closes that screen, of one or more
--     bar.add_action("Strike", "sword", strike)      calls that function

local language = require "ui/language"
local look = require "ui/look"
local widgets = require "ui/widgets"
local windows = require "ui/windows"

local bar = {}

local STEP = 100
local screens, actions = {}, {}
local anchor, corner

function bar.add(text, icon, ...)
    local screen = { ... }
    local function open_or_close()
        if windows.current() == screen[1] then windows.close() else windows.show(unpack(screen)) end
    end
    table.insert(screens, { text = text, icon = icon, on_click = open_or_close, window = screen[1] })
end

function bar.add_action(text, icon, on_click)
    table.insert(actions, { text = text, icon = icon, on_click = on_click })
end

local function build_button(parent, button, x, y)
    local disc = widgets.sprite(parent, "disc", x, y, 84, 84)
    local object = widgets.button(disc, button.on_click)
    widgets.sprite(object, "icon_" .. button.icon, 0, 0, 48, 48)
    button.halo = widgets.sprite(object, "halo", 0, 0, 100, 100)
    button.halo.depth, button.halo.alpha = disc.depth - 1, 0
    local plate = widgets.sprite(object, "card", 0, -46, STEP - 6, 28, look.NIGHT)
    button.label = widgets.label(plate.object, button.text, look.SMALL, 0, 1, { color = look.WHITE }, STEP - 14)
end

table.insert(language.on_choice, function()
    for _, buttons in ipairs { screens, actions } do
        for _, button in ipairs(buttons) do button.label.text = language.say(button.text) end
    end
end)

-- Down the screen, while something else has its upper left corner.
function bar.lower(down) anchor.relativeOffset = Vector2.New(0, down and -0.75 or 0) end

function bar.build(top_left, bottom_right)
    anchor, corner = top_left:GetComponent(UIAnchor), bottom_right
    for i, button in ipairs(screens) do build_button(top_left, button, i * STEP - 34, -56) end
    for i, button in ipairs(actions) do build_button(bottom_right, button, 26 - i * STEP, 84) end
end

local lit

function bar.update()
    if windows.current() == lit then return end
    lit = windows.current()
    corner:SetActive(not lit)
    for _, button in ipairs(screens) do button.halo.alpha = button.window == lit and 1 or 0 end
end

return bar
