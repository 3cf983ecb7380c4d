-- The test game: what a script author meets, good and bad. Each function of `test` is one test.

test = {}

local function equal(got, wanted)
    if got ~= wanted then
        error(("expected %s, got %s"):format(tostring(wanted), tostring(got)), 2)
    end
end

-- The error has to name this file and hold the text.
local function fails(text, call, ...)
    local done, message = pcall(call, ...)
    if done then error("expected an error: " .. text, 2) end
    if not message:find(text, 1, true) then error("expected " .. text .. ", got " .. message, 2) end
    return message
end

function test.properties_and_functions()
    local rex = Creature.New("rex")
    rex.health = 7.9
    equal(rex.health, 7)
    equal(rex:Hurt(2), 5)
    rex.name = "max"
    equal(tostring(rex), "max (Creature)")
    rex.place = Vector3.New(1, 2, 3)
    equal(rex.place, Vector3.New(1, 2, 3))
    equal((rex.place + Vector3.up).y, 3)
    rex.place = { class = "Vector3", y = 4 }
    equal(rex.place, Vector3.New(0, 4, 0))
    fails("bad value for 'Creature.place' (Vector3 expected, got number)",
        function() rex.place = 5 end)
    fails("number expected, got boolean", function() rex.place = { x = 1, z = true } end)
    equal(rex.unknown, nil)
    equal(Creature.LEGS .. Creature.KIND, "4animal")
    rex.mood = Creature.Mood.Angry
    equal(rex.mood, 5)
    local born = Creature.born
    Creature("another")
    equal(Creature.born, born + 1)
    Creature.born = 100
    equal(Creature.born, 100)
end

function test.the_same_object_is_the_same_value()
    local a, b = Creature.New("a"), Creature.New("b")
    a.partner = b
    equal(a.partner, b)
    local ages = { [b] = 3 }
    equal(ages[a.partner], 3)
    a.partner = nil
    equal(a.partner, nil)

    local item = Item.New("sword", 2)
    a.carried = item
    equal(a.carried, item)
    a.carried:Polish()
    equal(item.label, "shiny sword")
end

function test.bases_and_overloads()
    local wolf = Wolf.New()
    wolf.name = "w"
    wolf.health = 3
    equal(wolf.health, 3)
    equal(wolf:Say(), "w says nothing")
    equal(wolf:Say("hi"), "w says hi")
    equal(wolf:Say(3), "w says it 3x")
    equal(wolf:Say(true), "WOOF")
    equal(wolf:Say(Creature.New("rex")), "w talks to rex")
    equal(Wolf.Mood.Angry, 5)
    fails("no overload for method 'Wolf.Say' takes '2' arguments", function() wolf:Say(1, 2) end)
    fails("(string expected, got table)", function() Creature.New("x").name = {} end)
end

function test.several_results_and_containers()
    local rex = Creature.New("rex")
    local positive, width, unit = rex:Measure(3)
    equal(positive, true)
    equal(width, 6)
    equal(unit, "m")
    local label, weight = Creature.Look(Creature.Item.New())
    equal(label .. weight, "thing1")
    equal(Creature.Sum { 1, 2, 3 }, 6)
    equal(Creature.Double({ bread = 2 }).bread, 4)
    equal(Creature.Greet("you"), "Hello you")
    equal(Creature.Greet("you", "Ah,"), "Ah, you")
    fails("invalid arguments to method: Creature.Sum, pos 2", Creature.Sum, { 1, "x" })
end

function test.callbacks()
    local rex = Creature.New("rex")
    local function twice(by) return by * 2 end
    rex.onHurt = twice
    equal(rex:Hurt(4), 8)
    equal(rex.onHurt, twice)
    rex.onHurt = function() fail_in_callback() end
    equal(rex:Hurt(1), 0) -- reported, and the caller goes on
    rex.onHurt = nil
    equal(rex:Hurt(1), 4)

    local heard
    rex.listener = function(news) heard = news end
    coroutine.wrap(function() rex:Tell(5) end)()
    equal(heard, 5)
    -- Callbacks see who called them, also inside a coroutine.
    rex.listener = function() heard = debug.traceback() end
    local function who_tells() rex:Tell(6) return 1 end
    coroutine.wrap(function() who_tells() end)()
    equal(heard:find("who_tells") ~= nil, true)
end

function test.calls_without_end()
    local rex = Creature.New("rex")
    rex.onHurt = function(by) return rex:Hurt(by) + 1 end
    equal(rex:Hurt(0) > 100, true)
    rex.onHurt = function(by)
        for _ = 1, 20 do rex:Hurt(by) end
        return 1
    end
    equal(rex:Hurt(0), 1)
    rex.notes = setmetatable({}, { __index = function(_, about)
        return coroutine.wrap(function() return rex:Note(about) end)()
    end })
    equal(rex:Note("food"), "none")
    rex.notes = { food = "meat" }
    equal(rex:Note("food"), "meat")
end

function test.destroyed_objects()
    local rex, other = Creature.New("rex"), Creature.New("other")
    other.partner = rex
    Creature.Destroy(rex)
    equal(other.partner, nil)
    equal(tostring(rex), "nil")
    fails("calling 'Creature.Hurt' on bad self (Creature expected, got nil: it was destroyed)",
        function() rex:Hurt(1) end)
    fails("Creature expected, got nil", function() return rex.health end)
    local message = fails("Creature expected, got nil", function() return rex.place end)
    equal(message:find("game") ~= nil, true)
    fails("bad value for 'Creature.partner' (Creature expected, got nil: it was destroyed)",
        function() other.partner = rex end)
end

function test.wrong_arguments()
    local rex = Creature.New("rex")
    local message = fails("bad argument #1 to 'Creature.Hurt' (number expected, got string)",
        function() rex:Hurt("much") end)
    equal(message:find("game.lua:%d+: ") ~= nil, true)
    fails("no overload for method 'Creature.Hurt' takes '0' arguments: it takes (by)", function() rex:Hurt() end)
    fails("it takes (what) or (times)", function() rex:Say({}) end)
    fails("no overload for method 'Creature.Hurt' takes '2' arguments", function() rex:Hurt(1, 2) end)
    fails("'Creature.Hurt' on bad self (Creature expected, got number)", function() rex.Hurt(5, 1) end)
    fails("(Creature expected, got Item)", function() rex.partner = Item.New() end)
    fails("(Vector3 expected, got Creature)", function() rex.place = rex end)
    fails("Creature.Fail: no way", function() rex:Fail() end)
    message = fails("Creature has no property 'helth' that can be set",
        function() rex.helth = 1 end)
    equal(message:find("game.lua:%d+: ") ~= nil, true)
    fails("Creature has no property 'words' that can be set", function() rex.words = "" end)
    fails("Creature has no property 'x' that can be set", function() Creature.x = 1 end)
end
