-- What the game draws, to compare with later. The first call of a name remembers it; after the next
-- ones all of that has to show again.
--
--     sights.around "the island"       from its middle: each thing with its shader and its pictures
--     sights.on_screen "journal"       each widget with its picture

local camera = require "game/camera"
local hero = require "game/hero"
local player = require "tour/player"

local sights = {}

local FIRST, TURN, HEIGHT = 118, 45, 13 -- degrees, of the camera
local PASSING = {
    ": light, ", -- a visitor whose look is still to come
    "/Hint", -- until it was followed
    "hero_picture[23]", -- his coats, in turn
    "/frameImg", -- a face that moves
    "Engine/Rim", -- of the beast that was tapped
}

local remembered = {}

local function look_around()
    hero.figure:put(Vector3.zero, Vector3.forward)
    camera.focus = Vector3.New(0, 0.9, 0)
    player.hand.look()
    for at = FIRST + TURN, FIRST + 360, TURN do
        camera.stand(at, HEIGHT)
        coroutine.yield()
    end
    local lines = {}
    for _, line in ipairs(player.hand.seen()) do
        -- A mirror is named by its number, which is another at the next visit, and a look by that of
        -- the update that has brought it.
        line = line:gsub("(Mirror[%a ]*)%d+", "%1"):gsub("kessab#%d+", "kessab")
        table.insert(lines, line)
    end
    return lines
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

local function passes(line)
    for _, name in ipairs(PASSING) do
        if line:find(name) then return true end
    end
end

-- What shows only for a moment has gone by the second look.
local function lasting(look)
    local first, lines = {}, {}
    for _, line in ipairs(look()) do first[line] = true end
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
    local missing = {}
    for _, line in ipairs(remembered[name]) do missing[line] = true end
    local function what()
        local lines = { name .. " as it was, with" }
        for line in pairs(missing) do table.insert(lines, line) end
        return table.concat(lines, "\n")
    end
    player.wait(what, function()
        for _, line in ipairs(look()) do missing[line] = nil end
        return not next(missing)
    end)
end

function sights.around(name) compare(name, look_around) end
function sights.on_screen(name) compare(name, look_at_widgets) end

return sights
