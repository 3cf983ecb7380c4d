-- The game's texts in the player's language. Scripts and layouts have them in English; the tables in
-- "texts/" know what each is in another language, and what they lack stays English.
--
--     language.say("Rain")                         "Regen"
--     language.say("Visit %d", 3)                  "Besuch 3"
--     language.choose("de")                        at once, and for the next starts
--     table.insert(language.on_choice, function() end)
--
-- Widgets and windows say the texts that they are made with. So a theme calls `say` only for what it
-- writes into a label later.

local language = {
    KNOWN = { "en", "de", "zh" },
    NAMES = { "English", "Deutsch", "中文" },
    on_choice = {},
}

local TEXTS = { de = require "texts/de", zh = require "texts/zh" }

local texts

local function take(code) language.code, texts = code, TEXTS[code] or {} end
take(ZDevice.GetInstance():getLocalLanguage()) -- the system's, until one is chosen

function language.say(english, ...)
    local text = texts[english] or english
    return select("#", ...) > 0 and text:format(...) or text
end

function language.choose(code)
    take(code)
    ZDevice.GetInstance():saveLanguage(code)
    for _, listener in ipairs(language.on_choice) do listener() end
end

return language
