-- From the update to the first look around. The game's `start` comes only after the first stop.

local maps = require "game/maps"
local player = require "tour/player"
local season = require "game/season"
local studio = require "game/studio"
local world = require "game/world"

return function()
    player.stop("update", function() return season.name == "autumn" end)
    player.wait("the island", function() return maps.shows "island" end)
    player.pass(2) -- the loading screen gives way
    player.write("Your name", "Ada")
    player.stop "login"
    player.tap "Enter"
    player.wait("the end of the opening", function() return not world.held end)
    player.pass(1)
    player.look_around(0, -0.05) -- from higher up, less is before what one wants to touch
    player.stop("the island", function() return studio.joined end)
end
