-- Every window of the bar.

local day = require "game/day"
local hero = require "game/hero"
local language = require "ui/language"
local player = require "tour/player"
local sights = require "tour/sights"
local visits = require "game/visits"
local wardrobe = require "game/wardrobe"

local function stop(name, holds)
    player.stop(name, holds)
    sights.on_screen(name)
end

local function sign_the_book()
    player.tap "Book"
    local function last() return visits.signatures()[#visits.signatures()] end
    local before = last()
    player.write("A few words", "Crystals hum!")
    player.tap "Sign"
    player.wait("the signature", function() return last() ~= before end)
    stop "book"
    player.close()
end

local function read_the_journal()
    player.tap "Journal"
    player.tap "Bag"
    player.pass(2)
    stop "journal, bag"
    player.tap "Ranking"
    player.tap "The last"
    stop("journal, ranking", function() return player.reads "10000" end)
    player.tap "Chat"
    player.write("Say something", "Hello, island :)")
    player.tap "Send"
    player.pass(1)
    stop "journal, chat"
    player.tap "Tale"
    player.pass(0.5)
    stop "journal, tale"
    player.close()
end

local function change_coats()
    player.tap "Wardrobe"
    player.wait("the hero's twin", function() return wardrobe.preview end)
    player.tap(hero.coat == "coat" and "Festive" or "Traveller")
    player.pass(1)
    stop("wardrobe", function() return hero.outfit.worn == hero.coat end)
    player.close()
end

local function look_through_lenses()
    player.tap "Settings"
    player.tap "Lenses"
    player.tap "Gray"
    player.tap "Waves"
    player.tap "Ring"
    player.pass(0.4)
    stop "lenses"
    player.tap "Gray"
    player.tap "Waves"
    player.close()
end

local function watch_the_film()
    player.tap "Postcard"
    player.pass(2)
    stop "film"
    player.close()
end

-- The one that it began with comes last.
local function go_through_languages()
    local first = 1
    for i, code in ipairs(language.KNOWN) do
        if code == language.code then first = i end
    end
    for i = first, first + #language.KNOWN - 1 do
        local number = i % #language.KNOWN + 1
        player.tap(language.NAMES[number])
        player.wait("another language", function() return language.code == language.KNOWN[number] end)
        stop("settings, " .. language.code, function() return player.reads "Time passes" end)
    end
end

-- The hour stays, so that all pictures are of one day.
local function change_settings()
    player.tap "Settings"
    player.slide("Hour", 0.42)
    if day.passes then player.tap "Time passes" end
    player.slide("Music", 0.5)
    stop("settings", function() return not day.passes end)
    player.tap "Low"
    go_through_languages()
    player.tap "High"
    player.close()
end

local function open_workshop()
    player.tap "Settings"
    player.tap "Workshop"
end

local function use_testers_views()
    open_workshop()
    player.tap "Free camera"
    player.hand.key("E", true)
    player.pass(0.5)
    player.hand.key("E", false)
    player.stop "free camera"
    open_workshop()
    player.tap "Pointer"
    player.tap "Book"
    player.stop "pointer"
    open_workshop()
    player.tap "Pointer"
    player.close()
end

local function run_a_script_that_fails()
    open_workshop()
    player.tap "Run a script that fails"
    player.wait_for_error "shards"
    player.pass(0.5)
    stop "error report"
    player.tap "OK"
    player.close()
end

return function()
    change_settings()
    sign_the_book()
    read_the_journal()
    change_coats()
    look_through_lenses()
    watch_the_film()
    use_testers_views()
    run_a_script_that_fails()
end
