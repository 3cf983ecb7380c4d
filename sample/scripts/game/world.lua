-- The shrines on the island: crystals that turn above their pillars. The world's clock is here too.

local camera = require "game/camera"
local season = require "game/season"

-- The visitor's book has controls for these two. While it is `held`, its clock stands still.
local world = { turning = true, speed = 1 }

-- Materials come without their shaders: those are in bundles of their own, and the client knows
-- them by name.
local SHADERS = { Setting = "Sample/Lit", Crystal = "Sample/Crystal", Shadow = "Unlit/Transparent Colored" }

local RADIUS = 4 -- of their circle
local IN_THE_WAY = Vector3.New(1.15, 2, 1.15) -- a pillar's size for those who walk around it

local crystals = {} -- none on other maps
local angle, shown_second = 0, 0 -- how far the crystals had turned, and when

local function renderer_of(transform) return transform.object:GetComponent(Engine.MeshRenderer) end

-- The pillars are of the map's own stone.
local function give_materials(shrine)
    for name, shader in pairs(SHADERS) do
        renderer_of(shrine:Find(name)).sharedMaterial.shader = ShaderManager.GetInstance():FindShader(shader)
    end
    local paving = Engine.SceneObject.Find("Paving").transform
    renderer_of(shrine:Find("Pillar")).sharedMaterial = renderer_of(paving).sharedMaterial
end

local function place_shrine(original, index)
    local part = (index - 1) / season.crystals
    local arc = part * 2 * math.pi
    local shrine = Engine.SceneObject.Copy(original).transform
    shrine.position = Vector3.New(math.sin(arc) * RADIUS, 0, math.cos(arc) * RADIUS)
    TerrainHelper.Instance:AddDynamicBlock(Bounds.New(shrine.position + Vector3.up, IN_THE_WAY), 0, 0)
    local crystal = shrine:Find("Crystal")
    local shade = (index - 1) / math.max(season.crystals - 1, 1)
    renderer_of(crystal).material.color = Color.Lerp(season.first_color, season.last_color, shade)
    return { transform = crystal, height = crystal.localPosition.y, part = part }
end

function world.start() VLog.Log("It is {0}", season.name) end

function world.arrive(map)
    if map ~= "island" then return end
    local original = SyncResLoader.LoadSceneObjectFromBundle("world/shrine.kessab")
    give_materials(original.transform)
    for i = 1, season.crystals do crystals[i] = place_shrine(original, i) end
end

function world.leave() crystals = {} end

function world.crystals() return #crystals end
function world.crystal(number) return crystals[number].transform end

-- The one at this pixel, and its number.
function world.crystal_at(pixel)
    for number, crystal in ipairs(crystals) do
        if camera.sees(crystal.transform, pixel) then return crystal.transform, number end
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
end

local clock = 0

function world.update(seconds)
    if not world.held then clock = clock + seconds end
    world.show(clock)
end

return world
