-- The weather on the island. Clouds gather before it begins, and part when it is over. In the court it
-- is always fine.
--
--     weather.choose("Storm")
--     if weather.falling == "Snow" then ... end        it has begun; "Clear" where nothing falls

local camera = require "game/camera"
local day = require "game/day"
local figures = require "game/figures"
local hero = require "game/hero"
local weather_ctrl = require "scene.weather_ctrl"

-- `clouds` hide so much of the sky, and `light` is what they leave.
local KINDS = {
    Clear = { clouds = 0, light = 1 },
    Rain = { clouds = 0.9, light = 1.4, rain = "shower" },
    Storm = { clouds = 1, light = 1.05, rain = "downpour", thunders = true },
    Snow = { clouds = 0.95, light = 1.6, snows = true },
}

local weather = { chosen = "Clear", falling = "Clear", quality = 3 }

local GATHER, FADE = 3, 1.5 -- seconds
local LEAST, MOST = 5, 11 -- seconds from one lightning to the next
local FAR = 75 -- metres from the camera, out at sea
local DELAY = 0.7 -- seconds from lightning to its thunder
local SETTLES, DEEPEST = 5, 0.75 -- seconds until the snow lies or has melted, and the share that turns white

-- How bright it is, and when each bolt strikes.
local FLASH = {
    { from = 1, to = 3, duration = 0.1, tweentype = TweenType.Linear },
    { from = 3, to = 0.8, duration = 0.2, tweentype = TweenType.Linear },
    { from = 0.8, to = 1.5, duration = 0.15, tweentype = TweenType.Linear },
    { from = 1.5, to = 1, duration = 0.2, tweentype = TweenType.Linear },
}
local BOLTS = {
    { from = 10, to = 3, duration = 0.5, tweentype = TweenType.Cubic_EaseIn, delay = 0 },
    { from = 12, to = 1, duration = 0.6, tweentype = TweenType.Cubic_EaseIn, delay = 0.1 },
    { from = 8, to = 1.5, duration = 0.5, tweentype = TweenType.Cubic_EaseIn, delay = 0.15 },
}

local who -- walks with the hero, whose own object changes with his looks
local until_lightning, until_thunder = 0, math.huge
local lying = 0 -- the share of the ground that is white

local function control() return weather_ctrl.GetInstance() end

local function lay_snow(share)
    lying = math.max(0, math.min(share, DEEPEST))
    Engine.Shader.SetGlobalFloat("_SnowCover", lying)
end

-- Rain that goes on only changes its look.
local function stop(seconds, next)
    local ending = KINDS[weather.falling]
    if ending.rain and not (next and next.rain) then control():stop_rain(seconds) end
    if ending.snows then control():stop_snow(seconds) end
    if ending.thunders then control():stop_lightning() end
    weather.falling = "Clear"
end

local function is_ready(kind)
    if kind.rain then return control():can_rain() end
    return not kind.snows or control():can_snow()
end

local function begin(name)
    local kind = KINDS[name]
    stop(FADE, kind)
    if kind.rain then control():rain(kind.rain, camera.main, who, weather.quality, FADE) end
    if kind.snows then control():snow(who, weather.quality, FADE) end
    if kind.thunders then control():prepare_lightning(weather.quality) end
    weather.falling, until_lightning, until_thunder = name, LEAST / 2, math.huge
end

local function lightning()
    local eye = camera.main.transform
    local place = eye.position + eye.forward * FAR
    control():BeginFlash(FLASH)
    control():BeginStrike(Vector2.New(place.x, place.z), BOLTS, weather.quality)
    until_lightning, until_thunder = math.random(LEAST, MOST), DELAY
end

function weather.choose(name)
    weather.chosen = name
    if KINDS[name].rain then control():prepare_rain() end
    if KINDS[name].snows then control():prepare_snow() end
end

-- It begins anew with that.
function weather.set_quality(quality)
    weather.quality = quality
    stop(0)
end

function weather.arrive(map)
    if map ~= "island" then return end
    who = Engine.SceneObject.New("Below the clouds").transform
end

function weather.leave()
    stop(0)
    lay_snow(0)
    who, day.clouds = nil, 0
end

local function is_fine()
    return weather.chosen == "Clear" and weather.falling == "Clear" and day.clouds == 0 and lying == 0
end

function weather.update(seconds)
    if not who or is_fine() then return end
    who.position = hero.figure.place
    local kind = KINDS[weather.chosen]
    local step = seconds / GATHER
    day.clouds = math.max(math.min(kind.clouds, day.clouds + step), day.clouds - step)
    day.cloudlight = day.cloudlight + (kind.light - day.cloudlight) * math.min(step * 2, 1)
    if weather.chosen ~= weather.falling then
        if kind.clouds == 0 then
            stop(FADE)
        elseif day.clouds > kind.clouds / 2 and is_ready(kind) then
            begin(weather.chosen)
        end
    end
    lay_snow(lying + (KINDS[weather.falling].snows and seconds or -seconds) / SETTLES)
    if not KINDS[weather.falling].thunders or figures.still then return end
    until_lightning = until_lightning - seconds
    if until_lightning < 0 then lightning() end
    until_thunder = until_thunder - seconds
    if until_thunder > 0 then return end
    until_thunder = math.huge
    soundManager.GetInstance():PlaySound("weather/thunder", false, -1, -1)
end

return weather
