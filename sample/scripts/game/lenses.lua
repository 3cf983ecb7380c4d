-- The screen "Lenses": a switch for each effect on the picture, on frosted glass.

local camera = require "game/camera"
local finish = require "game/finish"
local hints = require "ui/hints"
local settings = require "game/settings"
local sheet = require "ui/sheet"
local veil = require "ui/veil"
local widgets = require "ui/widgets"
local world = require "game/world"

local lenses = {}

local Effects = ImageEffectManager
local MIDDLE = Vector2.New(0.3, 0.5) -- of what the sheet leaves free
local RIM = 26 -- the glass ends below the sheet's rim, so far from its edge

local function of_stack(switch, values)
    return function(on)
        for name, value in pairs(values or {}) do finish.stack[name] = value end
        finish.stack[switch] = on
    end
end

local function fast_bloom(on)
    local object = camera.main.object
    local bloom = object:GetComponent(SceneBloomOptimized) or object:AddComponent(SceneBloomOptimized)
    bloom.threshold, bloom.intensity, bloom.blurIterations, bloom.enabled = 0.75, 1, 2, on
end

-- The air shimmers where something on the layer "AirWall" is, which the camera itself doesn't see.
local air_walls = {}

local function shimmer(on)
    local layer = Engine.Layers.Find("AirWall")
    camera.main.layers = bit.band(camera.main.layers, bit.bnot(bit.lshift(1, layer)))
    for i = #air_walls + 1, world.crystals() do
        air_walls[i] = Engine.SceneObject.Copy(world.crystal(i).object, world.crystal(i))
        air_walls[i].layer = layer
        air_walls[i].transform.localPosition = Vector3.zero
        air_walls[i].transform.localScale = Vector3.New(4, 2.5, 4)
        air_walls[i]:GetComponent(Engine.Collider).enabled = false
    end
    Effects.MaskScreenDistortionEffect(on, 0.15, 0.02, 0, math.huge, false, "noise", 4, 1)
end

function lenses.leave() air_walls = {} end

local function rush()
    local distance = Engine.Curve.New()
    for i, value in ipairs { 0, 0.5, 0 } do distance:AddKey(Engine.CurveKey.New((i - 1) * 0.4, value)) end
    local blur = Effects.MotionBlurScreenEffect(true)
    blur.distanceCurve = distance
    blur:Reset()
end

local SWITCHES = {
    { "Bloom", of_stack "OpenBloom", on = true },
    { "Season's tint", of_stack "OpenLut", on = true },
    { "Dark corners", of_stack "OpenVignette", on = true },
    { "Near focus", of_stack("OpenDOF", { focusDistance = camera.distance, focalLength = 100, aperture = 2.8 }) },
    { "Fringes", of_stack("OpenChromaticAberration", { ca_intensity = 0.8 }) },
    { "Dusk", of_stack("OpenColorFading", { cf_fadingColor = Color.New(0.08, 0.05, 0.25), cf_fadingprogress = 0.55 }) },
    { "Mist", of_stack("OpenGaussianBlur", { gb_downSample = 2, gb_iterations = 1 }) },
    { "Blur", function(on) Effects.BlurScreenEffect(on, 2, 3, 0.6) end },
    { "Gray", Effects.GrayScreenEffect },
    { "Waves", function(on) Effects.ScreenWaveEffect(on, 1.02, MIDDLE, 60, 6, 0.5, 1) end },
    { "Shimmer", shimmer },
    { "Glare", fast_bloom },
    { "Flares", function(on) Effects.BloomAndFlare(on, 0, 1, 0, 1.2, 0.8, 2, 2) end },
}

-- The scene behind the sheet shows through it, blurred.
local function frost(page)
    local frame = page.object:GetComponent(UISprite)
    local pixels = Vector2.New(UpdateRes.ScreenSize())
    local screen = pixels * math.max(1600 / pixels.x, 900 / pixels.y)
    local place = frame.transform.localPosition -- from the upper right corner
    local width, height = frame.width - 2 * RIM, -page.bottom + 40 - 2 * RIM
    local glass = BlurScreen.GrepScene(1, 4, 3, 0.5)
    glass.transform:SetParent(frame.transform, false)
    glass.pivot, glass.depth = UIWidget.Pivot.Top, -1
    glass.color = Color.New(0.32, 0.29, 0.62)
    glass.uvRect = Engine.Rect.New(1 + (place.x - width / 2) / screen.x, 1 + (place.y - RIM - height) / screen.y,
        width / screen.x, height / screen.y)
    glass:SetSize(width, height)
    widgets.place(glass, 0, -RIM)
    frame.centerType = UIBasicSprite.AdvancedType.Invisible
end

local tried -- ends the hint

local function fill(page)
    for _, switch in ipairs(SWITCHES) do
        page:toggle(switch[1], switch.on or false, function(on)
            if on == (switch.on or false) then return end
            switch.on = on
            switch[2](on)
            tried()
        end)
    end
    page:rule()
    page:buttons(
        { "Ring", function() Effects.ScreenDistortionEffect(true, MIDDLE, 0.002, 1.2, 0.12, 0, nil) end },
        { "Swell", function() Effects.ScreenDistortionEffect2(true, MIDDLE, 0.002, 1.2, 0.3, 0, nil) end },
        { "Rush", rush })
    page:buttons(
        { "Flash", function() Effects.FadeInGrayScreenEffect(0.6, 1, true) end },
        { "Ripple", function() veil.ripple() end })
    frost(page)
end

function lenses.start()
    tried = hints.add("See the island through other [FFD173]Lenses[-], from the Settings")
    settings.add("Lenses", sheet.new("Lenses", fill))
end

return lenses
