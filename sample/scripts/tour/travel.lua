-- Through the door of light to the court, and back hours later. What was released meanwhile shows
-- again; so it does when memory was low, and after an update of the running game.

local maps = require "game/maps"
local player = require "tour/player"
local sights = require "tour/sights"

local ON_ITS_WAY = 10 -- seconds: the court may still have to come

local function pass_the_door(from, to)
    local curtain = Engine.SceneObject.Find("Veil").transform
    player.touch("the door to the " .. to, function() return curtain.position + Vector3.up * 1.5 end,
        function() return maps.current ~= from end, ON_ITS_WAY)
    player.wait("the " .. to, function() return maps.shows(to) end)
    player.pass(3)
    player.stop("the " .. to)
end

local function look_again()
    sights.around "the island"
    player.tap "Journal"
    player.tap "Bag"
    sights.on_screen "journal, bag"
    player.close()
end

return function()
    sights.around "the island"
    pass_the_door("island", "court")
    sights.around "the court"
    player.rest(2)
    sights.around "the court"
    pass_the_door("court", "island")
    look_again()
    player.hand.low_memory()
    look_again()
    player.update()
    look_again()
end
