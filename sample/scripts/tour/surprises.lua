-- What may happen to a phone at any moment. One comes at every few stops, in turn: so each round has
-- others, and after enough rounds each has met every stop.

local player = require "tour/player"

local EVERY = 5 -- stops
local SHAPES = { { 16, 9 }, { 4, 3 }, { 21, 9 } }

local shape = 1

local SURPRISES = {
    function() player.hand.low_memory() end,

    function() -- a call comes in
        player.hand.focus(false)
        player.hand.pause(true)
        player.pass(1)
        player.hand.pause(false)
        player.hand.focus(true)
    end,

    function()
        shape = shape % #SHAPES + 1
        local _, height = UpdateRes.ScreenSize()
        player.hand.resize(height * SHAPES[shape][1] / SHAPES[shape][2], height)
    end,

    player.update,
}

return function(stop)
    if stop % EVERY > 0 then return end
    SURPRISES[stop / EVERY % #SURPRISES + 1]()
    player.pass(0.5)
end
