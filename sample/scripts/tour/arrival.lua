-- From the update to the first look around. The game's `start` comes only after the first stop.

local maps = require "game/maps"
local player = require "tour/player"
local season = require "game/season"

return function()
    player.stop("update", function() return season.name == "autumn" end)
    local loading_screen = player.wait("the loading screen", function() return player.reads "Crystal Island" end)
    player.wait("the island", function() return maps.current and not player.reads "Crystal Island" end)
    player.stop "opening"
    player.pass(4)
    player.look_around(0, -0.1) -- from higher up, less is before what one wants to touch
    player.stop "the island"
end
