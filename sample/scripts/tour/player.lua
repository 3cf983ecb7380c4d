-- The tour's player: reads the screen, touches and types, and waits for what comes of it. All of it
-- runs in the tour's coroutine.
--
--     player.tap "Journal"                            the text on a button or beside a switch, which
--                                                     the game may show in another language
--     player.write("Your name", "Ada")                into the field with that hint
--     player.touch("a crystal", place, is_touched)    in the world: both are functions
--     player.stop("journal", is_open)                 waits for that; then a picture is made
--
-- What doesn't come in time ends the tour, and so does an error that isn't planned. Functions that
-- wait may wait in their turn.

local camera = require "game/camera"
local hero = require "game/hero"
local say = require("ui/language").say
local windows = require "ui/windows"

-- Its `hand` comes from the program (app/desktop/hand.h). `on_stop` runs behind each stop, with that
-- one's number.
local player = {}

-- Seconds of both clocks: frames may be far slower than the machine's, or faster than what is loaded.
local PATIENCE = 90
local AGAIN = 1 -- seconds of the game's, between two touches that seem to do nothing
local DRAG = 8 -- frames
local STEPS = 12 -- frames of an hour's rest: some things are released only after others
local THICKNESS = 1 -- metres, of the things that are touched

local stops = 0

-- ---- Waiting ----

local function next_frame() coroutine.yield() end

function player.pass(seconds)
    local till = Engine.Time.unscaledNow + seconds
    while Engine.Time.unscaledNow < till do next_frame() end
end

-- What fails says `what`, or what that gives by then.
function player.wait(what, holds)
    local began, last_time = Engine.Time.unscaledNow, os.time() + PATIENCE
    while true do
        local found = holds()
        if found then return found end
        assert(os.time() < last_time or Engine.Time.unscaledNow < began + PATIENCE,
            "the tour never came to: " .. (type(what) == "function" and what() or what))
        next_frame()
    end
end

-- Errors with that text are planned, and have to come.
function player.wait_for_error(text)
    player.wait("the error \"" .. text .. "\"", function()
        for _, line in ipairs(player.hand.errors()) do
            assert(line:find(text, 1, true), "an error that isn't planned")
            return true
        end
    end)
end

function player.check_errors() assert(#player.hand.errors() == 0, "an error that isn't planned") end

function player.stop(name, holds)
    if holds then player.wait(name, holds) end
    next_frame() -- the last one that was drawn may not show it yet
    player.check_errors()
    stops = stops + 1
    player.hand.picture(string.format("%02d_%s", stops, name:gsub("%W", "_")))
    VLog.Log("The tour is at stop {0}: {1}", stops, name)
    if player.on_stop then player.on_stop(stops) end
end

-- ---- Reading ----

-- The first object in the tree for which `test` gives something, and that.
local function find_below(transform, test)
    for i = 0, transform.childCount - 1 do
        local child = transform:Child(i)
        if child.object.activeSelf then
            local found = test(child.object) or find_below(child, test)
            if found then return found end
        end
    end
end

-- The label that says that text, or the widget with that name, if one shows.
function player.reads(text)
    local said = say(text)
    return find_below(GameUIManager.instance.uiRoot.transform, function(object)
        local label = object:GetComponent(UILabel)
        local is_it = object.name == text
        if label then is_it = label.text:gsub("%[[/%w%-]*%]", "") == said end
        local widget = is_it and (label or object:GetComponent(UIWidget))
        return widget and widget.isVisible and widget.finalAlpha > 0 and widget
    end)
end

-- ---- Touching, at pixels ----

function player.tap_at(pixel)
    player.hand.press(pixel.x, pixel.y)
    next_frame()
    player.hand.release(pixel.x, pixel.y)
    next_frame()
end

function player.drag(from, to)
    player.hand.press(from.x, from.y)
    for i = 1, DRAG do
        next_frame()
        local place = from + (to - from) * (i / DRAG)
        player.hand.move(place.x, place.y)
    end
    next_frame()
    player.hand.release(to.x, to.y)
    next_frame()
end

local function pixel_of(widget) return GameUIManager.instance.camera:WorldToScreen(widget.worldCenter) end

-- Once it stands still. A button's text may be beside it.
local function place_of(text)
    local last
    return player.wait("\"" .. text .. "\"", function()
        local label = player.reads(text)
        if not label then return end
        local button = label.object:GetComponentInParents(UIButton)
        local pixel = pixel_of(button and button.object:GetComponent(UIWidget) or label)
        if last and pixel:Distance(last) < 0.5 then return pixel end
        last = pixel
    end)
end

function player.tap(text) player.tap_at(place_of(text)) end

-- The slider in that text's row, to a share of its length.
function player.slide(text, share)
    place_of(text)
    local label = player.reads(text).transform
    local slider = find_below(label.parent, function(object)
        local is_beside = math.abs(object.transform.localPosition.y - label.localPosition.y) < 1
        return is_beside and object:GetComponent(UISlider)
    end)
    local track = slider.object:GetComponent(UIWidget)
    local half = Vector3.right * (track.width / 2)
    local function at(place)
        local point = track.transform:PointToWorld(half * (2 * place - 1))
        return GameUIManager.instance.camera:WorldToScreen(point)
    end
    player.drag(at(slider.value), at(share))
end

function player.close()
    player.tap "Close"
    player.wait("the closed window", function() return not windows.current() end)
end

function player.key(name)
    player.hand.key(name, true)
    next_frame()
    player.hand.key(name, false)
    next_frame()
end

function player.write(hint, words)
    player.tap(hint)
    player.hand.type(words)
    next_frame()
end

-- ---- Touching the world ----

-- Drags by these shares of the screen.
function player.look_around(x, y)
    local width, height = UpdateRes.ScreenSize()
    local middle = Vector2.New(width * 0.4, height / 2)
    player.drag(middle, middle + Vector2.New(width * x, height * y))
end

-- Nothing is before it, and no button of the bar.
local function pixel_in_view(point)
    local width, height = UpdateRes.ScreenSize()
    local pixel = camera.main:WorldToScreen(point)
    local x, y = pixel.x / width, pixel.y / height
    if pixel.z < 0 or x < 0.1 or x > 0.9 or y < 0.2 or y > 0.8 then return end
    local ray = camera.main:ScreenRay(Vector3.New(pixel.x, pixel.y, 0))
    local free = ray.origin:Distance(point) - THICKNESS
    return not Engine.Physics.Raycast(ray.origin, ray.direction, free, camera.main.layers) and pixel
end

-- Looks around for a place, and touches it until that holds: again and again while the hero isn't on
-- his way, and from another side each time, since something may be before it. `place` gives where it
-- is by now; `again` is how many seconds it may take to show an effect.
function player.touch(what, place, holds, again)
    local next_touch
    player.wait(what, function()
        if holds() then return true end
        if hero.figure.goal or next_touch and Engine.Time.unscaledNow < next_touch then return end
        local pixel = pixel_in_view(place())
        if not pixel or next_touch then
            next_touch = nil
            return player.look_around(0.17, 0)
        end
        player.tap_at(pixel)
        next_touch = Engine.Time.unscaledNow + (again or AGAIN)
    end)
end

-- ---- The phone and the studio ----

local reloaded
local go_on = ReConnectSuccess
function ReConnectSuccess()
    go_on()
    reloaded = true
end

-- The studio has an update for the running game.
function player.update()
    reloaded = false
    PlatformSDK.GetInstance():ReStartResourceUpdate()
    player.wait("the reload", function() return reloaded end)
end

-- The player comes back after so many hours.
function player.rest(hours)
    for _ = 1, hours * STEPS do
        player.hand.sleep(3600 / STEPS)
        next_frame()
    end
end

-- ---- The whole tour ----

-- `play` runs in a coroutine. Gives what goes on with it in each frame.
function player.start(hand, play)
    player.hand = hand
    local tour = coroutine.create(play)
    return function()
        if coroutine.status(tour) == "dead" then return end
        local went_on, problem = coroutine.resume(tour)
        if went_on then return end
        hand.picture "failed"
        VLog.LogError("{0}", debug.traceback(tour, tostring(problem)))
        Engine.Application.Quit()
    end
end

return player
