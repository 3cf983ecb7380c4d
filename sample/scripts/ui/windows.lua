-- Windows, by tables in place of the window manager's numbers.
--
--     local shop = windows.new {
--         layout = "shop",                    -- bundles/gui/UI/shop/shop.object.json
--         atlases = {}, icons = {},           -- to wait for, beside the atlas "common"
--         fill = function(object) end,        -- it is there, and still hidden
--         shown = function() end,
--         closed = function() end,            -- forget its widgets: they are about to be destroyed
--         back = function() end,              -- for the back key, which else closes it
--     }
--     windows.show(shop)
--
-- A screen is the windows that are shown together, and there is one screen at a time.

local say = require("ui/language").say

local windows = {}

local KEPT = 60 -- seconds that a layout stays loaded

local by_index = {}
local screen = {}

function windows.new(window)
    table.insert(by_index, window)
    window.index = #by_index
    return window
end

-- Beside the screen, until it is closed by the window manager.
function windows.open(window)
    local atlases = { "common", unpack(window.atlases or {}) }
    GameUIManager.instance:OpenWindow(window.layout, window.index, KEPT, atlases, window.icons or {})
end

-- Whether its layout is there and whole. One that isn't never shows, and nobody is told.
function windows.can_open(window)
    return SyncResLoader.LoadSceneObjectFromBundle("gui/UI/" .. window.layout .. ".kessab") ~= nil
end

-- Closes the screen. True if there was one.
function windows.close()
    local closing = screen
    screen = {}
    for _, window in ipairs(closing) do GameUIManager.instance:CloseWindow(window.index) end
    return #closing > 0
end

-- What the back key does to the screen. False if there is nothing to do: the phone then asks whether
-- to quit.
function windows.back()
    local window = screen[1]
    if window and window.back then return window.back() end
    return windows.close()
end

-- These become the screen, and appear in one frame.
function windows.show(...)
    windows.close()
    screen = { ... }
    for _, window in ipairs(screen) do windows.open(window) end
end

-- The first window of the screen, if there is one.
function windows.current() return screen[1] end

local function telling(what)
    return function(index, ...)
        local listener = by_index[index] and by_index[index][what]
        if listener then listener(...) end
    end
end

local function say_labels(transform)
    local label = transform.object:GetComponent(UILabel)
    if label then label.text = say(label.text) end
    for i = 0, transform.childCount - 1 do say_labels(transform:Child(i)) end
end

local fill = telling "fill"
function OnWindowLoadCallback(index, object)
    say_labels(object.transform)
    fill(index, object)
end
OnWindowDisplay = telling "shown"
OnWindowClose = telling "closed"

return windows
