-- From the update to the island. The game's `start` comes only after the first stop.

local maps = require "game/maps"
local opening = require "game/opening"
local player = require "tour/player"
local season = require "game/season"
local studio = require "game/studio"

return function()
    player.stop("update", function() return season.name == "autumn" end)
    player.wait("the island", function() return maps.shows "island" end)
    player.pass(2) -- the loading screen gives way
    player.wait("the login", function() return player.reads "Enter" end)
    if player.reads "Your name" then player.write("Your name", "Ada") end -- else the field knows it
    player.stop "login"
    player.tap "Enter"
    player.wait("the end of the opening", function() return opening.ended end)
    player.stop("the island", function() return studio.joined end)
end
