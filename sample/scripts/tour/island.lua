-- The hero among crystals, beasts and stones.

local crystals = require "game/crystals"
local gate = require "game/gate"
local herd = require "game/herd"
local hero = require "game/hero"
local mount = require "game/mount"
local player = require "tour/player"
local story = require "game/story"
local world = require "game/world"

local CHEST = Vector3.up * 0.9
local REACH = 1.6 -- metres, of his sword

local function gather_light()
    local light = crystals.light
    player.touch("a crystal's light", function() return world.crystal(2).position end,
        function() return crystals.light > light end)
    player.stop "a crystal"
end

local function walk()
    local goal = Vector3.New(-4, 0, -1) -- on the way to the gate, whose lever is seen well from there
    player.touch("the walk", function() return goal end, function() return hero.figure.goal end)
    player.pass(0.5)
    player.stop "walking"
    player.wait("its end", function() return not hero.figure.goal end)
end

local function pull_the_lever()
    local open = gate.open
    local lever = Engine.SceneObject.Find("Gate").transform:Find("Lever")
    player.touch("the gate", function() return lever.position + Vector3.up * 0.5 end,
        function() return gate.open ~= open end)
    player.pass(1)
    player.stop "the gate"
end

local function is_riding() return hero.gait == "ride" end
local function on_the_mount() return mount.figure.place + CHEST end

local function get_off()
    player.touch("the ground", on_the_mount, function() return not is_riding() end)
end

local function ride()
    player.touch("the saddle", on_the_mount, is_riding)
    player.touch("the ride", function() return Vector3.New(0, 0, 2) end, function() return hero.figure.goal end)
    player.pass(0.5)
    player.tap "Strike"
    player.stop("riding", function() return player.reads "Get off first: tap the beast" end)
    get_off()
end

local function choose(beast)
    player.touch("a beast", function() return beast.place + Vector3.up * beast.size * 0.5 end,
        function() return herd.chosen == beast end)
    player.stop "a beast"
end

-- Whoever wanted to touch something else may have touched the saddle.
local function stand_free()
    player.wait("the hero's feet", function()
        if is_riding() then get_off() end
        return hero.is_free()
    end)
end

-- Until it is hit it may stroll away.
local function hit(beast)
    local hits = beast.hits or 0
    local function is_in_reach() return hero.figure.place:Distance(beast.place) < REACH end
    player.wait("a hit", function()
        if (beast.hits or 0) > hits then return true end
        stand_free()
        player.touch("the way to it", function() return beast.place * 0.85 end, is_in_reach)
        player.tap "Strike"
    end)
end

local function strike()
    local beast = herd.beasts[1]
    choose(beast)
    for _ = 1, 3 do hit(beast) end
    player.pass(0.5)
    player.stop "striking"
    player.wait("another beast", function() return herd.beasts[1] ~= beast end)
end

local function dash()
    stand_free()
    player.tap "Dash"
    player.pass(0.2)
    player.stop "dashing"
end

local SHOTS = { Wide = 2, Shoulder = 1, Flying = 4 } -- seconds into each

local function watch_the_story()
    player.touch("the ring of light", function() return world.crystal(1).parent.position end,
        function() return story.playing end)
    for _, name in ipairs { "Wide", "Shoulder", "Flying" } do
        player.wait(name, function()
            local shot = story.camera()
            return shot and shot.object.name == name or not story.playing -- an update may have ended it
        end)
        player.pass(SHOTS[name])
        player.stop("story, " .. name)
    end
    player.wait("its end", function() return not story.playing end)
    player.pass(1)
end

return function()
    gather_light()
    walk()
    pull_the_lever()
    ride()
    strike()
    dash()
    watch_the_story()
end
