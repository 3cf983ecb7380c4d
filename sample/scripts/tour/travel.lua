-- Through the door of light to the court, and back.

local maps = require "game/maps"
local player = require "tour/player"

local ON_ITS_WAY = 10 -- seconds: the court may still have to come

local function pass_the_door(from, to)
    local curtain = Engine.SceneObject.Find("Veil").transform
    player.touch("the door to the " .. to, function() return curtain.position + Vector3.up * 1.5 end,
        function() return maps.current ~= from end, ON_ITS_WAY)
    player.wait("the " .. to, function() return maps.current == to end)
    player.pass(3)
    player.stop("the " .. to)
end

return function()
    pass_the_door("island", "court")
    pass_the_door("court", "island")
end
