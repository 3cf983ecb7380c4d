-- Rain, snow and thunderstorms: how each looks, and the light that lightning throws on all.
--
--     local weather = require("scene.weather_ctrl").GetInstance()
--     weather:prepare_rain()                              once; `can_rain` tells when it has come
--     weather:rain("downpour", camera, who, 3, 2)         fades in for 2 seconds, around `who`
--     weather:stop_rain(2)                                snow has the same four, but without a look
--     weather:prepare_lightning(3)                        bolts take a second to build
--     weather:BeginFlash({ { from = 1, to = 3, duration = 0.1, tweentype = TweenType.Linear } })
--     weather:BeginStrike(Vector2.New(0, 4),
--         { { from = 10, to = 3, duration = 0.5, tweentype = TweenType.Cubic_EaseIn, delay = 0 } }, 1)
--
-- The client's weather tests call the last two as well. They find the class as a global, and the names
-- of all easings.

TweenType = { None = -1, Linear = 0 }
for i, course in ipairs { "Sine", "Quad", "Cubic", "Quart", "Quint", "Expo", "Circ", "Elastic", "Back", "Bounce" } do
    for k, part in ipairs { "EaseIn", "EaseOut", "EaseInOut" } do
        TweenType[course .. "_" .. part] = (i - 1) * 3 + k
    end
end

WeatherCtrl = {}
WeatherCtrl.__index = WeatherCtrl

local client = WeatherSystem.WeatherController.GetInstance()

local Type = WeatherSystem.WeatherController.WeatherType

-- All values are in the order in which the client takes them. Rain has four layers, from near to far:
-- speed on both axes, how often it repeats on both, brightness, depth, and what is too faint to show.
local RAINS = {
    shower = {
        color = Color.New(0.757, 0.804, 0.914, 0.396),
        9, 0, 0, -- speed, and how it slants
        0.03, 0.15, 36.6, 5.7, 2.85, 1, 0.65,
        0.1, 0.1, 70, 19, 0.9, 4, 0.36,
        0.05, 0.24, 38.5, 40.64, 0, 15, 0.21,
        0.05, 0.23, 54.29, 100, 0, 15, 0.2,
        6.5, -- from that speed of the camera on, it leans
        splashes = { 60, 10 },
    },
    downpour = {
        color = Color.New(0.757, 0.804, 0.914, 0.224),
        9, 0, 0,
        0.05, 0.19, 12.5, 10.5, 2, 1, 0.44,
        0.2, 0.15, 40, 38, 1.69, 4, 0.26,
        0.05, 0.24, 38.5, 40.64, 1, 15, 0.21,
        0.05, 0.23, 54.29, 100, 0.92, 15, 0.2,
        6.5,
        splashes = { 120, 30 }, -- around him, and in each square beside
    },
}
local SPLASHES = { 7, 0.2, 0.2, Vector4.New(3, 3, 3, 1) } -- a square's side, their size, seconds, brightness

-- `share` is how much of it shows.
local function show_snow(share)
    client:ConfigSnowEffect(
        70, 0.3, 1.5, 2, 0.75, 0.01, -0.03, 1, 0.25, -0.01, -0.05, -- two layers of cold air
        Vector4.New(0.89, 0.969, 1, 0.502 * share), Vector4.New(1, 1, 1, share),
        2.5, 8, 25, Vector3.New(20, 20, 1), Vector3.New(-3, -15, 0), Vector3.New(-1, -7, 0), -- streaks from above
        1.5, 40, Vector3.New(28, 20, 1), Vector3.New(-10, -60, 1), Vector3.New(-20, -10, -1), -- and from ahead
        25, 15, 0, math.rad(45),
        Vector4.New(2, 2, 2, share), 3, 150, Vector3.New(80, 28, 16), 7, 25, 25, 34, 0, math.rad(10)) -- flakes
end

local LIGHTNING = {
    3, 3, 20, -- bolts ready, bolts at a time, frames to build one
    45, 10, 20, -- how far it leans, and how near it strikes
    0.7, 2, 100, 80, 10, 0, -- length of the forks; heights of both ends
    8, 10, 1, 3, -- how jagged, how many forks
    Color.New(1, 1, 1), Color.New(0.816, 0.549, 0.914), -- around it and inside
    0.35, 45, 0.7, 2,
}

local READY = 1

local function clear(color) return Color.New(color.r, color.g, color.b, 0) end

local instance

function WeatherCtrl.GetInstance()
    if not instance then
        instance = setmetatable({ strikes = {} }, WeatherCtrl)
        client:RegistLightning("")
        client:ConfigLightningEffect(unpack(LIGHTNING))
    end
    return instance
end

function WeatherCtrl:prepare_rain()
    client:RegistRain("model/weather/weather_rainy.kessab")
    client:RegistRainSplashes("model/weather/weather_splashing.kessab")
end

function WeatherCtrl:can_rain()
    return client:QueryWeatherInitStatus(Type.RainStreak) == READY
        and client:QueryWeatherInitStatus(Type.RainSplashes) == READY
end

-- It may rain already. Quality is 1 to 3; only 3 knows of roofs.
function WeatherCtrl:rain(name, camera, who, quality, seconds)
    local look = RAINS[name]
    client:ConfigRainEffect(look.color, unpack(look))
    client:ConfigRainSplashesEffect(look.splashes[1], look.splashes[2], unpack(SPLASHES))
    client:BeginRaining(camera, who, self.color or clear(look.color), look.color, seconds, TweenType.Linear, quality)
    client:BeginRainSplashing(who, quality)
    client:BeginRainRipples()
    self.color = look.color
end

function WeatherCtrl:stop_rain(seconds)
    if seconds > 0 then
        client:StopRaining(self.color, clear(self.color), seconds, TweenType.Linear)
    else
        client:StopRaining()
    end
    client:StopRainSplashing()
    client:StopRainRipples()
    self.color = nil
end

function WeatherCtrl:prepare_snow() client:RegistSnow("model/weather/weather_snowy.kessab") end
function WeatherCtrl:can_snow() return client:QueryWeatherInitStatus(Type.Snow) == READY end

-- It may still be fading out.
function WeatherCtrl:snow(who, quality, seconds)
    self.snowing = { share = self.snowing and self.snowing.share or 0, pace = 1 / seconds }
    show_snow(self.snowing.share)
    client:BeginSnowing(who, who, quality)
end

function WeatherCtrl:stop_snow(seconds)
    if seconds > 0 and self.snowing then
        self.snowing.pace = -1 / seconds
    else
        self.snowing = nil
        client:StopSnowing()
    end
end

function WeatherCtrl:fade_snow(seconds)
    local snow = self.snowing
    if not snow or snow.pace > 0 and snow.share == 1 then return end
    snow.share = math.max(0, math.min(snow.share + seconds * snow.pace, 1))
    show_snow(snow.share)
    if snow.share == 0 then self:stop_snow(0) end
end

-- The client builds bolts from the first strike on, which so has none to show itself.
function WeatherCtrl:prepare_lightning(quality)
    if not self.resting then return end
    self.resting = false
    client:BeginLightning(Vector2.zero, 0, 0, 0, TweenType.Linear, quality)
end

function WeatherCtrl:stop_lightning()
    self:end_flash()
    self.strikes, self.resting = {}, true
    client:StopLightning(true)
end

-- All bolts strike around the same place, each so many seconds from now.
function WeatherCtrl:BeginStrike(center, steps, quality)
    for _, step in ipairs(steps) do
        table.insert(self.strikes, { center = center, step = step, left = step.delay, quality = quality })
    end
end

-- The sky becomes so many times as bright, one step after the other.
function WeatherCtrl:BeginFlash(steps)
    self:end_flash()
    local flash = { object = Engine.SceneObject.New("flash"), sky = Engine.RenderSettings.ambientSkyColor }
    flash.object:KeepAcrossScenes()
    self.flash = flash
    local function begin(number)
        local step = steps[number]
        if not step then return self:end_flash() end
        flash.object.transform.localScale = Vector3.one * step.from
        local tween = TweenScale.Begin(flash.object, step.duration, Vector3.one * step.to)
        tween.method = step.tweentype
        tween.onFinishedCallBack = function() begin(number + 1) end
    end
    begin(1)
end

function WeatherCtrl:end_flash()
    if not self.flash then return end
    Engine.RenderSettings.ambientSkyColor = self.flash.sky
    Engine.SceneObject.Destroy(self.flash.object)
    self.flash = nil
end

function WeatherCtrl.update(seconds)
    local self = instance
    if not self then return end
    self:fade_snow(seconds)
    if self.flash then
        Engine.RenderSettings.ambientSkyColor = self.flash.sky * self.flash.object.transform.localScale.x
    end
    local waiting = {}
    for _, strike in ipairs(self.strikes) do
        local step = strike.step
        strike.left = strike.left - seconds
        if strike.left > 0 then
            table.insert(waiting, strike)
        else
            client:BeginLightning(strike.center, step.from, step.to, step.duration, step.tweentype, strike.quality)
        end
    end
    self.strikes = waiting
end

return WeatherCtrl
