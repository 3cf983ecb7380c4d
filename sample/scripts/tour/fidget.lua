-- Somebody who taps, drags and types at random, with `--fidget=10`: for so many minutes on a map, and
-- then closes the game. Another number, such as 10.01, does other things.

local camera = require "game/camera"
local herd = require "game/herd"
local maps = require "game/maps"
local mount = require "game/mount"
local player = require "tour/player"
local world = require "game/world"

local PLANNED = "shards" -- in the workshop's script that fails
local KEYS = { "Escape", "Return", "Backspace", "Tab", "Space", "Left", "Right", "Up", "Down", "Home", "F1", "A" }
local WORDS = { "Ada", "Hello, island :)", "你好", "%s {0} %n", "[b]bold[/b", "[FF", "\\n'\"<a href=>", ("long "):rep(99) }

local function any(list) return list[math.random(#list)] end

local function anywhere()
    local width, height = UpdateRes.ScreenSize()
    return Vector3.New(math.random() * width, math.random() * height, 0)
end

-- ---- What invites a tap ----

local function collect_controls(transform, controls)
    for i = 0, transform.childCount - 1 do
        local child = transform:Child(i)
        if child.object.activeSelf then
            local widget = child.object:GetComponent(Engine.BoxCollider) and child.object:GetComponent(UIWidget)
            if widget and widget.isVisible then table.insert(controls, widget) end
            collect_controls(child, controls)
        end
    end
    return controls
end

local function a_control()
    local ui = GameUIManager.instance
    local controls = collect_controls(ui.uiRoot.transform, {})
    return #controls > 0 and ui.camera:WorldToScreen(any(controls).worldCenter)
end

local THINGS = {
    function() return world.crystals() > 0 and world.crystal(math.random(world.crystals())).position end,
    function() return world.crystals() > 0 and world.crystal(1).parent.position end,
    function() return herd.beasts[1] and any(herd.beasts).place end,
    function() return mount.figure and mount.figure.place + Vector3.up * 0.9 end,
    function()
        local curtain = Engine.SceneObject.Find("Veil")
        return curtain and curtain.transform.position + Vector3.up * 1.5
    end,
    function()
        local gate = Engine.SceneObject.Find("Gate")
        return gate and gate.transform:Find("Lever").position + Vector3.up * 0.5
    end,
}

local function a_thing()
    local place = maps.current and any(THINGS)()
    local pixel = place and camera.main:WorldToScreen(place)
    return pixel and pixel.z > 0 and pixel
end

-- ---- What to do next ----

local function tap() player.tap_at(a_control() or anywhere()) end
local function tap_a_thing()
    player.tap_at(a_thing() or anywhere())
    player.pass(math.random() * 6) -- he may have to walk there
end

local DEEDS = {
    tap, tap, tap, tap,
    tap_a_thing, tap_a_thing,
    function() player.tap_at(anywhere()) end,
    function() player.drag(a_control() or anywhere(), anywhere()) end,
    function() player.drag(anywhere(), anywhere()) end,
    function() player.key(any(KEYS)) end,
    function() player.hand.type(any(WORDS)) end,
    function() player.pass(math.random() * 3) end,
}

local function check_errors()
    for _, line in ipairs(player.hand.errors()) do
        assert(line:find(PLANNED, 1, true), "an error that isn't planned")
    end
end

return function(hand, minutes)
    return player.start(hand, function()
        math.randomseed(minutes)
        hand.answer(false) -- to the question whether to quit
        local played = 0
        while played < minutes * 60 do
            local began = Engine.Time.unscaledNow
            any(DEEDS)()
            coroutine.yield()
            check_errors()
            if maps.current then played = played + Engine.Time.unscaledNow - began end
        end
        hand.finish()
        hand.close()
    end)
end
