-- How often the game was started, and who has signed the visitor's book, in a table that the client
-- saves as `Cookies.visits`.

local visits = {}

local KEPT = 40 -- signatures

local function cookies() return CookieManagerSpace.CookieManager.GetInstance() end
local function save() cookies():WriteSingleCookie("visits", "visits", "") end

function visits.start()
    cookies():CreateCookie("visits", "")
    local saved = Cookies.visits
    saved.count = (saved.count or 0) + 1
    saved.signatures = saved.signatures or {}
    save()
    VLog.Log("This is visit {0}", saved.count)
end

function visits.count() return Cookies.visits.count end

-- Each has a `name` and the number of its `visit`; the oldest comes first.
function visits.signatures() return Cookies.visits.signatures end

function visits.sign(name)
    local signatures = visits.signatures()
    local signature = { name = name, visit = Cookies.visits.count }
    table.insert(signatures, signature)
    if #signatures > KEPT then table.remove(signatures, 1) end
    save()
    return signature
end

return visits
