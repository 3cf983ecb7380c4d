-- For tests and pictures, with LAST_SECOND in the environment: the island stands still at that
-- second, with nothing in front of it, and the game ends there as soon as every answer has come.
-- Waves, clouds and leaves are then as they are at one moment of the clock, in every run.

local day = require "game/day"
local figures = require "game/figures"
local hud = require "ui/hud"
local maps = require "game/maps"
local login = require "game/login"
local ring = require "game/ring"
local studio = require "game/studio"
local visits = require "game/visits"
local world = require "game/world"

local LAST = tonumber(os.getenv("LAST_SECOND"))
if not LAST then return {} end

local last_second = {}

local MOMENT = 500 -- seconds since the client began

local second -- since the loading screen went

function last_second.start()
    function login.enter() studio.join("visitor " .. visits.count()) end
    figures.still, day.passes = true, false
    local show = world.show
    function world.show() show(math.min(second or 0, LAST)) end
end

function last_second.arrive()
    local wind = Engine.SceneObject.Find("Wind").transform
    wind.object:SetActive(false)
    for i = 0, wind.childCount - 1 do
        local swaying = wind:Child(i).object:GetComponent(Engine.MeshRenderer).sharedMaterial
        swaying:SetVector("WindSpeed", Vector4.zero)
    end
end

function last_second.enter()
    second = 0
    hud.object:SetActive(false)
end

local function is_all_there()
    local grass = Engine.SceneObject.Find("Grass"):GetComponent(GrassGPUManager)
    return grass.mGrassData and ring.ready and not maps.is_filling and not figures.are_loading()
end

-- Each frame takes the clock a tenth of the way that is left: one may take far longer than the last.
local function has_come_to_the_moment()
    local left, frame = MOMENT - Engine.Time.now, math.max(Engine.Time.unscaledDelta, 0.001)
    Engine.Time.scale = left > 0.01 and 0.1 * left / frame or 0
    return left <= 0.01
end

function last_second.update(seconds)
    if not second or not is_all_there() then return end
    if second >= LAST and not studio.is_waiting() and has_come_to_the_moment() then
        VLog.Log("The last second has passed")
        Engine.Application.Quit()
    end
    second = second + seconds
end

return last_second
