-- Thunderstorms: lightning that strikes, and the light that it throws on all.
--
--     local weather = require("scene.weather_ctrl").GetInstance()
--     weather:BeginFlash({ { from = 1, to = 3, duration = 0.1, tweentype = TweenType.Linear } })
--     weather:BeginStrike(Vector2.New(0, 4),
--         { { from = 10, to = 3, duration = 0.5, tweentype = TweenType.Cubic_EaseIn, delay = 0 } }, 1)
--
-- The client's weather tests call these two as well. They find the class as a global, and the names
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

-- In the order in which the client takes them.
local LIGHTNING = {
    3, 3, 20, -- bolts ready, bolts at a time, frames to build one
    45, 10, 20, -- how far it leans, and how near it strikes
    0.7, 2, 100, 80, 10, 0, -- length of the forks; heights of both ends
    8, 10, 1, 3, -- how jagged, how many forks
    Color.New(1, 1, 1), Color.New(0.816, 0.549, 0.914), -- around it and inside
    0.35, 45, 0.7, 2,
}

local instance

function WeatherCtrl.GetInstance()
    if not instance then
        instance = setmetatable({ strikes = {} }, WeatherCtrl)
        client:RegistLightning("")
        client:ConfigLightningEffect(unpack(LIGHTNING))
    end
    return instance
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
