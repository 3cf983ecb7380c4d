-- How often the game was started, and who has signed the visitor's book.

local memory = require "game/memory"

local visits = {}

local KEPT = 40 -- signatures

local saved

function visits.start()
    saved = memory.open("visits")
    saved.count = (saved.count or 0) + 1
    saved.signatures = saved.signatures or {}
    memory.save()
    VLog.Log("This is visit {0}", saved.count)
end

function visits.count() return saved.count end

-- Each has a `name`, the number of its `visit` and the `words` that were left; the oldest comes first.
function visits.signatures() return saved.signatures end

function visits.sign(name, words)
    local signature = { name = name, visit = saved.count, words = words }
    table.insert(saved.signatures, signature)
    if #saved.signatures > KEPT then table.remove(saved.signatures, 1) end
    memory.save()
    return signature
end

return visits
