-- For pictures, with `--last-second=2`: the island stands still at that second, with nothing in
-- front of it, and the game ends there as soon as every answer has come. Waves, clouds and leaves are
-- then as they are at one moment of the clock, in every run.

local day = require "game/day"
local figures = require "game/figures"
local hud = require "ui/hud"
local login = require "game/login"
local maps = require "game/maps"
local ring = require "game/ring"
local studio = require "game/studio"
local visits = require "game/visits"
local world = require "game/world"

local MOMENT = 500 -- seconds since the client began
local GREETING = 2 -- the type of the game server's first message

local last -- the second
local second -- since the loading screen went
local finish -- tells the program that all went well

-- The first two are called like a theme's (main.lua).
local still = {}

function still.arrive()
    local wind = Engine.SceneObject.Find("Wind").transform
    wind.object:SetActive(false)
    for i = 0, wind.childCount - 1 do
        local swaying = wind:Child(i).object:GetComponent(Engine.MeshRenderer).sharedMaterial
        swaying:SetVector("WindSpeed", Vector4.zero)
    end
end

function still.enter()
    second = 0
    hud.object:SetActive(false)
end

local function stand_still()
    function login.enter() studio.join("visitor " .. visits.count()) end
    studio.on = { [GREETING] = studio.on[GREETING] } -- other visitors are elsewhere in each run
    figures.still, day.passes = true, false
    local show, tell = world.show, maps.tell
    function world.show() show(math.min(second or 0, last)) end
    function maps.tell(what, ...)
        tell(what, ...)
        if still[what] then still[what](...) end
    end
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

local function go_on(seconds)
    if not second or not is_all_there() then return end
    if second >= last and not studio.is_waiting() and has_come_to_the_moment() then
        VLog.Log("The last second has passed")
        finish()
        Engine.Application.Quit()
    end
    second = second + seconds
end

return function(hand, number)
    last, finish = number, hand.finish
    local start_game, update_game = start, update
    function start()
        start_game()
        stand_still()
    end
    function update(seconds)
        update_game(seconds)
        go_on(seconds)
    end
end
