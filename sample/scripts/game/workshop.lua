-- The developer's corner: the screen "Workshop" shows what the client knows of the running game, and
-- has a script that fails. There is one view at a time, since most begin at the upper left, where
-- the bar makes room for them.

local bar = require "ui/bar"
local settings = require "game/settings"
local sheet = require "ui/sheet"
local windows = require "ui/windows"

local workshop = {}

local stats = StatHelper.Instance()

-- The right mouse button turns the camera, and W, A, S, D, E and Q move it.
local function fly(on)
    local object = ImageEffectManager.GetMainCameraSceneObject()
    local look = object:GetComponent("MouseLook") or object:AddComponent("MouseLook")
    look.enabled = on
end

-- Functions that get whether the view is on.
local VIEWS = {
    { "Overlay", function(on) stats.showDebugUI = on end },
    { "Graph", function() stats.object:SendMessage("ChangeFPSPanelState") end },
    { "Overdraw", ImageEffectManager.OpenOverDrawMode },
    { "Mip colours", ImageEffectManager.OpenMipMapVisual }, -- what its button has coloured stays so
    { "Free camera", fly },
    { "Pointer", Util.SetUICameraDebug },
}

local shown -- one of them, or none

local function show(view)
    if shown then shown[2](false) end
    shown = view
    bar.lower(view ~= nil)
    if not view then return end
    view[2](true)
    windows.close()
end

local function fail()
    local recipe = { crystals = 5 }
    VLog.Log("It takes {0}", recipe.shards.count) -- there are none
end

local function fill(page)
    for _, view in ipairs(VIEWS) do
        local toggle = page:toggle(view[1], view == shown, function(on)
            if on ~= (view == shown) then show(on and view or nil) end
        end)
        toggle.group, toggle.optionCanBeNone = 1, true
    end
    page:rule()
    page:buttons({ "Run a script that fails", fail })
end

function workshop.start() settings.add("Workshop", sheet.new("Workshop", fill)) end

return workshop
