-- The tour, with `--tour=1`: plays the whole game with a finger, keys and words, and makes sure of
-- each stop. `--pictures=FOLDER` writes a picture of each. More rounds bring surprises.

local player = require "tour/player"
local surprise = require "tour/surprises"

local arrive = require "tour/arrival"
local PARTS = {
    require "tour/windows",
    require "tour/island",
    require "tour/weather",
    require "tour/travel",
    require "tour/server",
}
local leave = require "tour/farewell"

return function(hand, rounds)
    return player.start(hand, function()
        arrive()
        for round = 1, rounds do
            player.on_stop = round > 1 and surprise or nil
            for _, part in ipairs(PARTS) do part() end
            VLog.Log("The tour has ended round {0}", round)
        end
        player.on_stop = nil
        leave()
    end)
end
