-- The hero walks to the mark, and looks at the nearest crystal. The camera follows him.
--
--     hero.figure                                  see "game/figures"; `model` once it is `ready`
--     hero.strike(function() end)                  swings the sword; the function hears of the end
--     hero.dash(3, function() end)                 so many metres ahead
--     hero.wear("coat2")                           `hero.outfit.worn` says when he does

local camera = require "game/camera"
local figures = require "game/figures"
local ground = require "game/ground"
local mark = require "game/mark"
local maps = require "game/maps"
local memory = require "game/memory"
local world = require "game/world"

local hero = { coat = "coat", COATS = { "coat", "coat2" } }

local GAITS = { -- metres in a second, and how fast the clip runs for that
    walk = { resting = "stat", walking = "walk", speed = 2, pace = 1.45, tall = 1.8 },
    dash = { resting = "stat", walking = "dash", speed = 9, pace = 1 },
    ride = { resting = "ride", walking = "ride", speed = 3, pace = 1, tall = 1.2 }, -- from the saddle
}
local RIDERS_ROOM = 0.85 -- metres around his mount, beyond what he needs himself
local CHEST, CATCH_UP = Vector3.New(0, 0.9, 0), 2 -- the camera's focus, and how fast that follows him
local SPHERE = 0 -- a kind of collider
local ASK_AGAIN = 0.5 -- seconds, for another coat

local gaze -- turns his head
local saved

local function ponytail()
    local chain = SpringBoneInfo.New()
    chain.mRootBoneTransformNames = "Bip_Ponytail1"
    chain.mDamp, chain.mElasticity, chain.mStiffness, chain.mInert = 0.15, 0.06, 0.2, 0.55
    chain.mEndLength, chain.mRadius = 0.8, 0.05
    chain:CreateCollisionInfo(SPHERE, "Bip_Head", 0.15, Vector3.New(0, 0.16, 0), Vector3.zero, 1, 1, 0, 0)
    local controller = SpringBoneControllerInfo.New()
    controller:AddSpringBoneInfo(chain)
    return controller
end

-- Each model needs one of its own.
function hero.look(coat)
    local look = figures.look("hero", "body", "hair", "sword", coat)
    look:AddSpBoneCtrlInfo("hair", ponytail())
    return look
end

-- Straight ahead where there is none.
local function nearest_crystal()
    local nearest, least = hero.figure.place + hero.figure.facing * 5 + Vector3.up * 1.5, math.huge
    for i = 1, world.crystals() do
        local place = world.crystal(i).position
        local distance = place:Distance(hero.figure.place + hero.figure.facing)
        if distance < least then nearest, least = place, distance end
    end
    return nearest
end

local function add_gaze()
    local model = hero.figure.model
    model:RemoveHeadLookController()
    gaze = model:AddHeadLookController(nearest_crystal())
    gaze:SetRootTransform(model:GetBoneByName("Bip_Root"))
    gaze:SetSegment("Bip_Neck", "Bip_Head", 0, 0.7, 30, 60, 5)
    gaze:Init()
end

function hero.set_gait(name)
    hero.gait = name
    for key, value in pairs(GAITS[name]) do hero.figure[key] = value end
end

-- On his own feet, and doing nothing that must end first.
function hero.is_free()
    return hero.figure.ready and hero.gait == "walk" and hero.figure.performing ~= "strike"
end

-- These two answer whether he does it.
function hero.strike(ended)
    if not hero.is_free() then return false end
    mark.hide()
    hero.figure:perform("strike", ended)
    return true
end

function hero.dash(metres, ended)
    if not hero.is_free() then return false end
    mark.hide()
    hero.set_gait("dash")
    hero.figure:walk_to(hero.figure.place + hero.figure.facing * metres, function()
        hero.set_gait("walk")
        if ended then ended() end
    end)
    return true
end

-- A strike or a dash ends first: then he stays, and the answer is false.
function hero.go(point, arrived)
    if hero.gait == "ride" then
        point = ground.with_room(point, RIDERS_ROOM)
    elseif not hero.is_free() then
        return false
    end
    hero.figure:walk_to(point, arrived)
    return true
end

function hero.wear(coat) hero.coat = coat end

-- Only what he wears: in a coat that can't be had he would never come again.
local function keep_coat()
    saved.coat = hero.outfit.worn
    memory.save()
end

function hero.new_outfit(coat) return { worn = coat, asked = coat, next = 0 } end

-- In every frame: brings a model that looks like him into the coat that he shall wear. While one
-- change goes on, the next is refused, and asked for again. Nothing waits for the end of a change:
-- one whose files are missing has none.
function hero.dress(model, outfit, changed)
    local coat, now = hero.coat, Engine.Time.unscaledNow
    if outfit.asked == coat or now < outfit.next then return end
    outfit.next = now + ASK_AGAIN
    local begins = model:ChangeElement(hero.look(coat), function()
        outfit.worn = coat
        if changed then changed() end
    end)
    if begins then outfit.asked = coat end
end

function hero.start()
    saved = memory.open("hero")
    for _, coat in ipairs(hero.COATS) do
        if coat == saved.coat then hero.coat = coat end
    end
    hero.outfit = hero.new_outfit(hero.coat)
    hero.figure = figures.new(figures.Type.MainRole, hero.look(hero.coat), Vector3.zero, Vector3.forward, add_gaze)
    hero.set_gait("walk")
    table.insert(maps.waits_for, function() return hero.figure.ready end)
    function hero.figure:tapped()
        if not hero.is_free() then return end
        mark.hide()
        self:perform("wave")
    end
    table.insert(mark.on_set, function(point)
        if not hero.go(point, mark.hide) then mark.hide() end
    end)
end

function hero.arrive()
    hero.figure:stop()
    if hero.figure.ready then hero.figure:put(maps.place, maps.facing) end
    hero.figure.place, hero.figure.facing = maps.place, maps.facing
    camera.focus = maps.place + CHEST
end

function hero.update(seconds)
    if not hero.figure.ready then return end
    hero.dress(hero.figure.model, hero.outfit, keep_coat)
    gaze:SetTargetPos(nearest_crystal())
    camera.focus = camera.focus:Lerp(hero.figure.place + CHEST, CATCH_UP * seconds)
end

return hero
