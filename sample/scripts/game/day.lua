-- The time of day. It passes by itself, and can be set: sun and moon, their light, the fog and the sea
-- follow.
--
--     day.set(18.2)                                  hours
--     shadows fall along `day.light`
--     day.clouds, day.cloudlight = 0.9, 0.8          they hide so much of the sky, and leave so much light

local finish = require "game/finish"
local season = require "game/season"

local day = {
    hour = 9.5,
    passes = true,
    is_dark = false, -- from dusk to dawn
    light = Vector3.New(0.5, -1, 0.5), -- the way that it takes
    clouds = 0,
    cloudlight = 1,
}

local HOURS_IN_A_SECOND = 0.1 -- a day takes four minutes
local DUSK = 0.02 -- the sine of the sun's height then

-- By how high the sun stands, as the sine of its angle. The light is the moon's up to the second.
local LOOKS = {
    { -0.3, light = Color.New(0.3, 0.4, 0.62), ambient = Color.New(0.13, 0.17, 0.3), fog = Color.New(0.04, 0.06, 0.12) },
    { -0.1, light = Color.New(0.12, 0.14, 0.24), ambient = Color.New(0.2, 0.22, 0.36), fog = Color.New(0.16, 0.17, 0.28) },
    { -0.02, light = Color.New(0.4, 0.2, 0.15), ambient = Color.New(0.34, 0.31, 0.42), fog = Color.New(0.5, 0.38, 0.38) },
    { 0.07, light = Color.New(0.92, 0.56, 0.34), ambient = Color.New(0.4, 0.38, 0.45), fog = Color.New(0.78, 0.58, 0.44) },
    { 0.3, light = Color.New(0.92, 0.74, 0.52), ambient = Color.New(0.44, 0.46, 0.54), fog = Color.New(0.72, 0.76, 0.8) },
    { 0.8, light = Color.New(0.78, 0.75, 0.68), ambient = Color.New(0.46, 0.51, 0.6), fog = Color.New(0.66, 0.79, 0.9) },
}

-- Below clouds all is grey, but never darker than a night; and the fog is nearer.
local GREY, DARKEST = Color.New(0.96, 1, 1.05), 0.28
local CLOUDS = 1.1 -- how bright they are, by the light that they leave
local FOG_ENDS, IN_CLOUDS = 240, 110

local sky, sun -- the present map's
local shown_clouds = 0

local function look_at_height(height)
    for i = 2, #LOOKS do
        local low, high = LOOKS[i - 1], LOOKS[i]
        if height < high[1] or i == #LOOKS then
            local share = (height - low[1]) / (high[1] - low[1])
            return low.light:Lerp(high.light, share), low.ambient:Lerp(high.ambient, share),
                low.fog:Lerp(high.fog, share)
        end
    end
end

-- The sky's shader shows them in the ambient light, so that lightning lights them up.
local function show_clouds(share)
    shown_clouds = share
    Engine.Shader.SetGlobalVector("_CloudCover", Vector4.New(CLOUDS, share, 0, 0))
end

local function below_clouds(light, ambient, fog)
    local share, brightness = day.clouds, (ambient.r + ambient.g + ambient.b) / 3
    ambient = ambient:Lerp(GREY * math.max(brightness * day.cloudlight, DARKEST), share * 0.85)
    return light * (1 - 0.85 * share), ambient, fog:Lerp(ambient * CLOUDS, share)
end

function day.set(hour) day.hour = hour % 24 end

function day.arrive()
    sky = Engine.SceneObject.Copy(SyncResLoader.LoadSceneObjectFromBundle("world/sky.kessab"))
        :GetComponent(SkyMgr)
    sun = sky.mainLightTransform.object:GetComponent(Engine.Light)
    finish.show_sky(sky)
end

function day.leave()
    sky = nil
    show_clouds(0)
end

function day.update(seconds)
    if day.passes then day.set(day.hour + seconds * HOURS_IN_A_SECOND) end
    sky.timeline = day.hour

    local to_sun = sky.SunDir
    local light, ambient, fog = look_at_height(to_sun.y)
    day.is_dark = to_sun.y < DUSK
    day.light = to_sun.y < LOOKS[2][1] and to_sun or -to_sun
    sun.transform.forward = day.light
    light, ambient, fog = below_clouds(light, ambient, fog)
    sun.color = light * season.light
    Engine.RenderSettings.ambientSkyColor = ambient
    local scene = ShaderGlobalCtrl.Instance
    if not scene then return end
    scene.FogColor = fog
    if day.clouds == shown_clouds then return end
    show_clouds(day.clouds)
    scene.FogEnd = FOG_ENDS + (IN_CLOUDS - FOG_ENDS) * day.clouds
end

return day
