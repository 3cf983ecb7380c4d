-- The change of maps. The old one plays on until the new one can be entered; themes then hear of
-- both (main.lua).
--
--     maps.go("court", Vector3.New(0, 0, -4), Vector3.forward)     the hero's place there, and his way
--     if maps.current == "court" then ... end                      nil between two maps
--
-- A map is a folder in "bundles/map/" (docs/maps.md). The loading screen waits a while for its groups
-- of trees and stones; those that take longer arrive when the player is there: `is_filling` says so.

local hints = require "ui/hints"
local veil = require "ui/veil"

local maps = {
    tell = function() end, -- main.lua's: calls a function of all themes
    place = Vector3.zero, facing = Vector3.forward, -- the hero's, as he arrives
    waits_for = {}, -- functions that say whether what the player should see at once is there
    held_by = {}, -- functions that say whether something has to end on the old one first
}

local PATIENCE = 8 -- seconds

local wanted, left -- the map that he goes to, and the last that he left
local stage -- of the change: "preloading", "ready" while he is held, "changing"; else nil
local opens_by -- the loading screen, once the map is there

local function show(percent) UILoadPanel.Instance:SetProcess(percent / 100) end

-- On the loading screen.
local function ask_where_to_go()
    AskOnPlatformView("scene_error", "try_again", left and "go_back", function(again)
        if again then maps.go(wanted, maps.place, maps.facing) else maps.go(left, Vector3.zero) end
    end)
end

-- False when a theme has failed, as when its content is broken: then nobody is on that map.
local function arrive(name)
    maps.current, hints.here = name, name
    local arrived, problem = xpcall(maps.tell, debug.traceback, "arrive", name)
    if arrived then return true end
    VLog.LogError("{0}", problem)
    pcall(maps.tell, "leave", name)
    maps.current = nil
end

local function change(name)
    local terrain, screen = TerrainHelper.Instance, UILoadPanel.Instance
    stage, opens_by = nil, nil
    if maps.current then
        maps.tell("leave", maps.current)
        left, maps.current = maps.current, nil
        screen:OpenView()
        show(50)
    end
    stage, maps.is_filling = "changing", true
    terrain.LoadSceneOtherCompleteCallback = function() maps.is_filling = false end
    terrain:ChangeScene(function()
        stage = nil
        if not arrive(name) then return ask_where_to_go() end
        show(100)
        opens_by = Engine.Time.unscaledNow + PATIENCE
    end, nil, nil, maps.place)
end

local function change_when_free()
    for _, holds in ipairs(maps.held_by) do
        if holds() then return end
    end
    change(wanted)
end

local function is_whole()
    for _, is_there in ipairs(maps.waits_for) do
        if not is_there() then return false end
    end
    return not maps.is_filling
end

local function open()
    opens_by = nil
    veil.star(function()
        UILoadPanel.Instance:Destroy()
        maps.tell("enter", maps.current)
    end)
end

-- The player sees it, or will in a moment.
function maps.shows(name) return maps.current == name and not opens_by end

function maps.go(name, place, facing)
    if stage == "changing" then return end
    maps.place, maps.facing = place, facing or Vector3.forward
    stage, wanted = "preloading", name
    TerrainHelper.Instance.NotifyProgressStage = show
    TerrainHelper.Instance:PreLoadScene(name, function()
        stage = "ready"
        change_when_free()
    end)
end

-- The client calls back only when all goes well. Else the player stays where he is, or chooses on the
-- loading screen.
function maps.update()
    if opens_by and (is_whole() or Engine.Time.unscaledNow > opens_by) then open() end
    if stage == "ready" then return change_when_free() end
    local terrain = TerrainHelper.Instance
    local has_failed = stage == "preloading" and not terrain.PreLoadCallback
        or stage == "changing" and not terrain:IsLoadingScene()
    if not has_failed then return end
    stage = nil
    if not maps.current then ask_where_to_go() end
end

return maps
