-- Each weather, by day, and the night.

local day = require "game/day"
local player = require "tour/player"
local sights = require "tour/sights"
local weather = require "game/weather"

local function set(change)
    player.tap "Settings"
    change()
    player.close()
end

return function()
    for _, kind in ipairs { "Rain", "Storm", "Snow", "Clear" } do
        set(function() player.tap(kind) end)
        player.wait(kind, function() return weather.falling == kind end)
        player.pass(2)
        sights.around(kind)
        player.stop(kind)
    end
    set(function() player.slide("Hour", 0.98) end)
    sights.around "night"
    player.stop("night", function() return day.hour > 22 end)
    set(function() player.slide("Hour", 0.42) end)
end
