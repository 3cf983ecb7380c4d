-- A crystal bursts, hangs in the air in shards, and grows together again.
--
--     shards.burst(world.crystal(1))

local effects = require "game/effects"

local shards = {}

local COUNT = 28
local SPREAD = Vector3.New(4, 0.7, 4) -- how far a shard flies, for each unit that it lay from the middle
local TUMBLE = 140 -- degrees
local HANG, RETURN = 4, 0.8 -- seconds

local flying -- the shards: each with its `transform`, its `center`, its `way` and the `axis` that it turns on
local whole -- the crystal's renderer
local age

function shards.burst(crystal)
    if flying then return end
    local breakable = crystal.object:GetComponent(FracturedObject) or crystal.object:AddComponent(FracturedObject)
    if not FracturerHelper.FractureToChunks(breakable, FracturedObject.Pattern.Voronoi, COUNT, false) then return end
    flying, age = {}, 0
    for i, chunk in ipairs(breakable.chunks) do
        chunk.transform:SetParent(crystal, false) -- so they go on turning with it
        local axis = Vector3.New(math.sin(i), math.cos(2 * i), math.sin(3 * i))
        local center = chunk.center
        local way = Vector3.New(center.x * SPREAD.x, center.y * SPREAD.y, center.z * SPREAD.z)
        flying[i] = { transform = chunk.transform, center = center, way = way, axis = axis }
    end
    whole = crystal.object:GetComponent(Engine.MeshRenderer)
    whole.enabled = false
    effects.play("hit", crystal.position):SetScale(2)
    soundManager.GetInstance():PlaySound("story/shatter", false, -1, -1)
end

local function mend()
    for _, shard in ipairs(flying) do Engine.SceneObject.Destroy(shard.transform.object) end
    flying, whole.enabled = nil, true
end

function shards.leave() flying = nil end

function shards.update(seconds)
    if not flying then return end
    age = age + seconds
    if age > HANG + RETURN then return mend() end
    local out = 0.8 * (1 - math.exp(-6 * age)) + 0.2 * age / HANG -- at once, and then slowly
    local apart = out * (1 - (math.max(age - HANG, 0) / RETURN) ^ 2)
    for _, shard in ipairs(flying) do
        shard.transform.localPosition = shard.center + shard.way * apart
        shard.transform.localEulerAngles = shard.axis * (TUMBLE * apart)
    end
end

return shards
