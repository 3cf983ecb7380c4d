-- The tour, with `--tour=1`: plays the whole game with a finger, keys and words, and makes sure of
-- each stop. `--pictures=FOLDER` writes a picture of each.

local player = require "tour/player"

local PARTS = {
    require "tour/windows",
    require "tour/island",
    require "tour/weather",
    require "tour/travel",
    require "tour/server",
}

return function(hand, rounds)
    return player.start(hand, function()
        require "tour/arrival"()
        for round = 1, rounds do
            for _, part in ipairs(PARTS) do part() end
            VLog.Log("The tour has ended round {0}", round)
        end
        require "tour/farewell"()
    end)
end
