-- Counts how often the game was started, in a table that the client saves as `Cookies.visits`.

local visits = {}

function visits.count_this()
    local cookies = CookieManagerSpace.CookieManager.GetInstance()
    cookies:CreateCookie("visits", "")
    local saved = Cookies.visits
    saved.count = (saved.count or 0) + 1
    cookies:WriteSingleCookie("visits", "visits", "")
    return saved.count
end

return visits
