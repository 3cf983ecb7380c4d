-- Small tables that outlast the game.
--
--     local settings = memory.open("settings")     as it was saved, or empty
--     settings.music = 0.5
--     memory.save()

local memory = {}

local function cookies() return CookieManagerSpace.CookieManager.GetInstance() end

function memory.open(name)
    cookies():CreateCookie(name, "")
    return Cookies[name]
end

function memory.save() cookies():WriteAllCookie("") end

return memory
