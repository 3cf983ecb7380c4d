-- What the game draws, to compare with later. The first call remembers it; from then on, all of that
-- has to show again.
--
--     sights.in_the_world()                by name, each with its shader and its pictures
--     sights.on_the_screen "journal"       each widget with its picture

local camera = require "game/camera"
local hero = require "game/hero"
local player = require "tour/player"

local sights = {}

local TURN, HEIGHT = 45, 20 -- degrees, of the camera

local PASSING = {
    "^light, ", -- a visitor whose look is still to come
    "/hud/Bottom/Hint", -- until it was followed
}

local remembered = {}

-- Always from the same place.
local function look_around()
    hero.figure:put(Vector3.zero, Vector3.forward)
    camera.focus = hero.focus()
    player.hand.look()
    for at = TURN, 360, TURN do
        camera.stand(at, HEIGHT)
        coroutine.yield()
    end
    return player.hand.seen()
end

local function look_at_widgets()
    player.hand.look()
    coroutine.yield()
    local widgets = {}
    for _, line in ipairs(player.hand.seen()) do
        if line:find("^UI Root/") then table.insert(widgets, line) end
    end
    return widgets
end

local function as_set(lines)
    local set = {}
    for _, line in ipairs(lines) do set[line] = true end
    return set
end

local function passes(line)
    for _, name in ipairs(PASSING) do
        if line:find(name) then return true end
    end
end

-- What shows only for a moment has gone by the second look.
local function lasting(look)
    local first, lines = as_set(look()), {}
    for _, line in ipairs(look()) do
        if first[line] and not passes(line) then table.insert(lines, line) end
    end
    return lines
end

local function compare(name, look)
    if not remembered[name] then
        remembered[name] = lasting(look)
        return
    end
    local missing = as_set(remembered[name])
    local function what()
        local lines = { "what shows in " .. name .. " again:" }
        for line in pairs(missing) do table.insert(lines, line) end
        return table.concat(lines, "\n")
    end
    player.wait(what, function()
        for _, line in ipairs(look()) do missing[line] = nil end
        return not next(missing)
    end)
end

function sights.in_the_world() compare("the world", look_around) end
function sights.on_the_screen(name) compare(name, look_at_widgets) end

return sights
