-- The picture's finish: the sky and its light shafts, crystals that bloom, the season's colour table
-- (the bundle "color_table"), and darker corners. A tapped crystal sends a ring through the picture.

local camera = require "game/camera"
local crystals = require "game/crystals"

local finish = {} -- and its `stack`

local function send_ring(crystal)
    local pixel = camera.main:WorldToScreen(crystal.position)
    local center = Vector2.New(pixel.x / camera.main.pixelWidth, pixel.y / camera.main.pixelHeight)
    ImageEffectManager.ScreenDistortionEffect(true, center, 0.002, 1.2, 0.12, 0, nil)
end

local function show_sky(stack)
    stack.skyMgr, stack.OpenDynamicSky = finish.sky, true
    stack.OpenLightShaft = not HardWareQuality.IsPlayerQualityLow()
end

-- Any camera that shows the world. Gives its stack.
function finish.give(other)
    other.layers, other.depth = camera.main.layers, camera.main.depth
    local stack = other.object:AddComponent(HDRHelper)
    stack.OpenLinear = false -- our shaders give colours as the screen shows them
    stack.threshold, stack.softKnee = 1.05, 0.1 -- only crystals and marks are brighter than white
    stack.intensity, stack.diffusion = 4, 7
    stack.OpenVignette, stack.vi_intensity, stack.vi_smoothness, stack.vi_roundness = true, 0.27, 0.3, 0.9
    stack.vi_color = Color.New(0.25, 0.2, 0.4)
    if finish.sky then show_sky(stack) end
    return stack
end

-- A `SkyMgr`, which goes with its map. To be called again when the quality changes.
function finish.show_sky(sky)
    finish.sky = sky
    if sky then show_sky(finish.stack) end
end

function finish.start()
    finish.stack = finish.give(camera.main)
    table.insert(crystals.on_tap, send_ring)
end

return finish
