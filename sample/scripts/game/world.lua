-- The scene: an island where crystals turn above their pillars.

local camera = require "game/camera"
local season = require "game/season"

-- The visitor's book has controls for these two. While it is `held`, its clock stands still.
local world = { turning = true, speed = 1 }

-- Materials come without their shaders: those are in bundles of their own, and the client knows
-- them by name.
local SHADERS = {
    Ground = "Sample/Lit",
    Pillar = "Sample/Lit",
    Crystal = "Sample/Crystal",
    Shadow = "Unlit/Transparent Colored",
}

local crystals = {}
local angle, shown_second = 0, 0 -- how far the crystals had turned, and when

local function give_shaders(transform)
    local name = SHADERS[transform.name]
    if name then
        local renderer = transform.object:GetComponent(Engine.MeshRenderer)
        renderer.sharedMaterial.shader = ShaderManager.GetInstance():FindShader(name)
    end
    for i = 0, transform.childCount - 1 do
        give_shaders(transform:Child(i))
    end
end

-- A place on the circle around the middle of the island.
local function on_circle(part, radius, height)
    local arc = part * 2 * math.pi
    return Vector3.New(math.sin(arc) * radius, height, math.cos(arc) * radius)
end

local function place_shrine(original, index)
    local part = (index - 1) / season.crystals
    local shrine = Engine.SceneObject.Copy(original.object, original.parent).transform
    shrine.localPosition = on_circle(part, 4, 0)
    local crystal = shrine:Find("Crystal")
    local shade = (index - 1) / math.max(season.crystals - 1, 1)
    crystal.object:GetComponent(Engine.MeshRenderer).material.color =
        Color.Lerp(season.first_color, season.last_color, shade)
    return { transform = crystal, height = crystal.localPosition.y, part = part }
end

function world.start()
    VLog.Log("It is {0}", season.name)
    local island = Engine.SceneObject.Copy(
        SyncResLoader.LoadSceneObjectFromBundle("world/island.kessab")).transform
    give_shaders(island)

    local shrine = island:Find("Shrine")
    for i = 1, season.crystals do
        crystals[i] = place_shrine(shrine, i)
    end
    shrine.object:SetActive(false)

    camera.main.background = season.fog

    -- Every shader can read these.
    Engine.Shader.SetGlobalColor("_SunColor", season.sun)
    Engine.Shader.SetGlobalColor("_SkyColor", season.sky)
    Engine.Shader.SetGlobalColor("_FogColor", season.fog)
end

function world.crystal(number) return crystals[number].transform end

-- The one at this pixel, and its number.
function world.crystal_at(pixel)
    local ray = camera.main:ScreenRay(Vector3.New(pixel.x, pixel.y, 0))
    for _, hit in ipairs(Engine.Physics.RaycastAll(ray.origin, ray.direction, 100, -1)) do
        for number, crystal in ipairs(crystals) do
            if hit.collider.transform == crystal.transform then return crystal.transform, number end
        end
    end
end

-- The scene as it is so many seconds after its beginning.
function world.show(second)
    if world.turning then angle = angle + (second - shown_second) * 60 * world.speed end
    camera.place(second - shown_second)
    shown_second = second
    for _, crystal in ipairs(crystals) do
        local swing = math.sin(second * 1.5 + crystal.part * 2 * math.pi) * 0.15
        crystal.transform.localPosition = Vector3.New(0, crystal.height + swing, 0)
        crystal.transform.localEulerAngles = Vector3.New(0, angle + crystal.part * 360, 0)
    end

    local sun = on_circle(second / 60 + 0.1, 1, 0)
    world.sunlight = Vector3.New(sun.x, -1.2, sun.z) -- the way that it takes
    Engine.Shader.SetGlobalVector("_SunDirection", Vector4.New(sun.x, -1.2, sun.z, 0))
end

local clock = 0

function world.update(seconds)
    if not world.held then clock = clock + seconds end
    world.show(clock)
end

return world
