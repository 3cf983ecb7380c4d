-- For tests and pictures, with LAST_SECOND in the environment: the island stands still at that
-- second, with nothing in front of it, and the game ends there as soon as every answer has come.

local figures = require "game/figures"
local hud = require "ui/hud"
local opening = require "game/opening"
local ring = require "game/ring"
local studio = require "game/studio"
local world = require "game/world"

local LAST = tonumber(os.getenv("LAST_SECOND"))
if not LAST then return {} end

local last_second = {}

local second -- since the loading screen went

function last_second.start()
    opening.enter = nil
    figures.still = true
    local show = world.show
    function world.show() show(math.min(second or 0, LAST)) end
end

function last_second.enter()
    second = 0
    hud.object:SetActive(false)
end

function last_second.update(seconds)
    if not second or figures.are_loading() or not ring.ready then return end
    if second >= LAST and not studio.is_waiting() then
        VLog.Log("The last second has passed")
        Engine.Application.Quit()
    end
    second = second + seconds
end

return last_second
