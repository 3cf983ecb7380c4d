-- The change of maps. The old one plays on until the new one can be entered; themes then hear of
-- both (main.lua).
--
--     maps.go("court", Vector3.New(0, 0, -4), Vector3.forward)     the hero's place there, and his way
--     if maps.current == "court" then ... end                      nil between two maps
--
-- A map is a folder in "bundles/map/" (docs/maps.md). Its groups of trees and stones may still
-- arrive when the player is there: `is_filling` says so.

local veil = require "ui/veil"

local maps = {
    tell = function() end, -- main.lua's: calls a function of all themes
    place = Vector3.zero, facing = Vector3.forward, -- the hero's, as he arrives
}

local changing = false

local function show(percent) UILoadPanel.Instance:SetProcess(percent / 100) end

local function change(name)
    local terrain, screen = TerrainHelper.Instance, UILoadPanel.Instance
    if maps.current then
        maps.tell("leave", maps.current)
        maps.current = nil
        screen:OpenView()
        show(50)
    end
    changing, maps.is_filling = true, true
    terrain.LoadSceneOtherCompleteCallback = function() maps.is_filling = false end
    terrain:ChangeScene(function()
        changing, maps.current = false, name
        maps.tell("arrive", name)
        show(100)
        veil.star(function()
            screen:Destroy()
            maps.tell("enter", name)
        end)
    end, nil, nil, maps.place)
end

function maps.go(name, place, facing)
    if changing then return end
    maps.place, maps.facing = place, facing or Vector3.forward
    TerrainHelper.Instance.NotifyProgressStage = show
    TerrainHelper.Instance:PreLoadScene(name, function() change(name) end)
end

return maps
