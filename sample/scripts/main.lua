-- The game. The client runs this file once everything is up to date, and then calls the global
-- functions below: `start` once, `update` in every frame, `Stop` before it ends.

local hud = require "ui/hud"
local left_button = require "ui/left_button"
local maps = require "game/maps"
local veil = require "ui/veil"
local windows = require "ui/windows"

-- Each theme is a table with those of these functions that it needs, called in this order:
--
--     start()            behind the loading screen: build what lasts, and join the bar and the hints
--     arrive(map)        so is that map: build what stands on it
--     enter(map)         the loading screen has gone
--     update(seconds)    in every frame on a map
--     tap(at)            the player has tapped the world, at this pixel; true keeps it from the rest
--     leave(map)         it is about to go, with every object that isn't kept across scenes
--     stop()             the game ends
local THEMES = {
    require "game/visits",
    require "game/camera",
    require "game/finish",
    require "game/day",
    require "game/world",
    require "game/sounds",
    require "game/studio",
    require "game/crystals",
    require "game/figures",
    require "game/gate",
    require "game/door",
    require "game/mark",
    require "game/hero",
    require "game/mount",
    require "game/herd",
    require "game/names",
    require "game/speech",
    require "game/tags",
    require "game/visitors",
    require "game/meadow",
    require "game/shadows",
    require "game/court",
    require "game/arrivals",
    require "game/fight",
    require "game/ring",
    require "game/shards",
    require "game/lightning",
    require "game/night",
    require "game/shelter",
    require "game/weather",
    require "scene.weather_ctrl",
    require "game/login",
    require "game/book",
    require "game/journal",
    require "game/wardrobe",
    require "game/postcard",
    require "game/settings",
    require "game/lenses",
    require "game/workshop",
}

local function tell_themes(what, ...)
    for _, theme in ipairs(THEMES) do
        if theme[what] and theme[what](...) == true and what == "tap" then return end
    end
end

function start()
    CommonConst.initLayers() -- their names are in package/layers.json
    maps.tell = tell_themes
    local input = InputEventManager.GetInstance()
    input.onClick = left_button(function(at) tell_themes("tap", at) end)
    input:RegisterKeyUpBind(Engine.Input.Key.Escape, windows.back)
    tell_themes("start")
end

-- Where a game opens its first windows. The loading screen goes with the first map.
function OnCreateUiManager()
    hud.open(function() maps.go("island", Vector3.zero) end)
end

function update(seconds)
    veil.update(seconds)
    hud.update(seconds)
    maps.update()
    if maps.current then tell_themes("update", seconds) end
end

-- An update has reached the running game, behind the loading screen.
function ReConnectSuccess() UILoadPanel.Instance:Destroy() end

function Stop()
    tell_themes("stop")
    VLog.Log("Goodbye")
end
