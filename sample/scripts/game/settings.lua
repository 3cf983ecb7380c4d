-- The settings window: the sky over the island, sound, quality and language. A theme with a window that
-- needs no button of its own on the bar has one here.
--
--     settings.add("Lenses", window)

local bar = require "ui/bar"
local day = require "game/day"
local finish = require "game/finish"
local hints = require "ui/hints"
local language = require "ui/language"
local maps = require "game/maps"
local memory = require "game/memory"
local sheet = require "ui/sheet"
local sounds = require "game/sounds"
local weather = require "game/weather"
local windows = require "ui/windows"

local settings = {}

local WEATHERS = { "Clear", "Rain", "Storm", "Snow" }
local QUALITIES = { "Low", "Medium", "High" }

local window
local more = {} -- buttons
local hour -- its slider, while the window shows
local saved
local opened -- ends the hint

local function number_of(wanted, all)
    for i, one in ipairs(all) do
        if one == wanted then return i end
    end
end

-- As the window has shown it last.
local function keep_sky() saved.hour, saved.passes, saved.weather = day.hour, day.passes, weather.chosen end

local function restore_sky()
    if saved.hour then day.hour, day.passes = saved.hour, saved.passes end
    if number_of(saved.weather, WEATHERS) then weather.choose(saved.weather) end
end

local function add_sky(page)
    page:choice(WEATHERS, number_of(weather.chosen, WEATHERS), function(_, name) weather.choose(name) end)
    hour = page:slider("Hour", day.hour / 24, function(share)
        day.set(math.min(share, 0.9999) * 24)
        return string.format("%d:%02d", day.hour, day.hour % 1 * 60)
    end)
    page:toggle("Time passes", day.passes, function(on) day.passes = on end)
end

local function add_volume(page, text, kind)
    page:slider(text, sounds.volume(kind), function(volume)
        sounds.set_volume(kind, volume)
        return string.format("%d%%", volume * 100 + 0.5)
    end)
end

local function set_quality(level)
    saved.quality = level
    HardWareQuality.SetPlayerQualityLevel(level - 1)
    weather.set_quality(level)
    finish.show_sky(finish.sky)
end

local function choose_language(number)
    language.choose(language.KNOWN[number])
    windows.show(window) -- anew
end

local function fill(page)
    if maps.current == "island" then -- in the court it is always fine, and midnight
        add_sky(page)
        page:rule()
    end
    add_volume(page, "Music", "music")
    add_volume(page, "Effects", "effects")
    page:rule()
    page:choice(QUALITIES, saved.quality, set_quality, "Quality")
    page:choice(language.NAMES, number_of(language.code, language.KNOWN), choose_language)
    page:rule()
    page:buttons(unpack(more))
    opened()
end

function settings.add(text, other)
    table.insert(more, { text, function() windows.show(other) end })
end

function settings.start()
    saved = memory.open("settings")
    restore_sky()
    set_quality(saved.quality or #QUALITIES)
    window = sheet.new("Settings", fill, function()
        if hour then keep_sky() end
        hour = nil
        memory.save()
    end)
    bar.add("Settings", "gear", window)
    opened = hints.add("Let it storm, or turn day into night, in the [FFD173]Settings[-]", "island")
end

function settings.update()
    if hour and day.passes then hour.value = day.hour / 24 end
end

return settings
