-- Through the door of light to the court, and back.

local hero = require "game/hero"
local maps = require "game/maps"
local player = require "tour/player"

local NEAR = 2 -- metres

local function pass_the_door(from, to)
    local curtain = Engine.SceneObject.Find("Veil").transform
    local was_on_his_way = false
    player.touch("the door to the " .. to, function() return curtain.position + Vector3.up * 1.5 end, function()
        if maps.current ~= from then return true end
        was_on_his_way = was_on_his_way or hero.figure.goal ~= nil
        return was_on_his_way and not hero.figure.goal and hero.figure.place:Distance(curtain.position) < NEAR
    end)
    player.wait("the " .. to, function() return maps.current == to end) -- it may still have to come
    player.pass(3)
    player.stop("the " .. to)
end

return function()
    pass_the_door("island", "court")
    pass_the_door("court", "island")
end
