-- Part of the game isn't in the package ("later.json"), and arrives while one plays: a map when
-- somebody is about to enter it, and all else behind that.
--
--     arrivals.fetch("court", function(is_here) end)

local notice = require "ui/notice"
local say = require("ui/language").say

local arrivals = {}

local SHOWN_FOR = 4 -- seconds
local PATIENCE = 20 -- seconds of the clock's, in which nothing comes
local THREADS = 2

local fetching -- { map, done, share = that is here, since = when that last grew }

local function download(files, done)
    local terrain = TerrainHelper.Instance
    terrain:AddSceneResInfo(files)
    if not terrain:DownloadSceneRes(done) then done(true) end -- all of them are here
end

local function finish(fetch, is_here)
    if fetch ~= fetching then return end -- it was given up
    fetching = nil
    if is_here then
        notice.tell("arrivals")
        TerrainHelper.Instance:StartDownloadResSilence(THREADS)
    else
        notice.tell("arrivals", "This place can't be reached now. Try again later", SHOWN_FOR)
    end
    fetch.done(is_here)
end

-- The manifest comes first: it knows the map's other files.
function arrivals.fetch(map, done)
    if fetching then return end
    local fetch = { map = map, done = done, share = 0, since = os.time() }
    fetching = fetch
    download({ ("map/%s/%s"):format(map, map), ("map/Data/%sData.kessab"):format(map) }, function(is_here)
        if not is_here then return finish(fetch, false) end
        TerrainHelper.Instance:GetSceneDependRes(map, function(files)
            if not files then return finish(fetch, false) end
            download(files, function(all_came) finish(fetch, all_came) end)
        end)
    end)
end

local function show_progress()
    local terrain = TerrainHelper.Instance
    local share = terrain:GetSceneResDownloadedSize() / math.max(terrain:GetSceneResTotalSize(), 0.01)
    if share ~= fetching.share then fetching.share, fetching.since = share, os.time() end
    if os.time() > fetching.since + PATIENCE then return finish(fetching, false) end
    notice.tell("arrivals", say("The %s is on its way: %d%%", say(fetching.map), math.min(share, 1) * 100))
end

function arrivals.update()
    if fetching then show_progress() end
end

return arrivals
