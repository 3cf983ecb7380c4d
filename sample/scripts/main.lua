-- The game. The client runs this file once everything is up to date, and then calls the global
-- functions below: `start` once, `update` in every frame, `Stop` before it ends.

local book = require "game/book"
local world = require "game/world"
local studio = require "game/studio"
local visits = require "game/visits"

-- For tests and pictures: the scene stands still at this second, and the game ends there as soon
-- as every answer has come.
local last_second = tonumber(os.getenv("LAST_SECOND"))

local player, visit

function start()
    CommonConst.initLayers() -- their names are in package/layers.json
    visit = visits.count_this()
    VLog.Log("This is visit {0}", visit)
    world.build()
    studio.read_news(function(news) VLog.Log("News: {0}", news) end)
    -- The phone asks the player who they are. On the desktop, "package/desktop.json" answers.
    PlatformSDK.GetInstance():OpenLogin(function(name)
        player = name
        VLog.Log("Logged in")
        studio.join(name .. " " .. visit, function(text) VLog.Log("The server says: {0}", text) end)
    end)
end

-- Where a game opens its first windows, and the loading screen goes.
function OnCreateUiManager()
    book.build(visit)
    UILoadPanel.Instance:Destroy()
end

local second = 0

function update(seconds)
    second = math.min(second + seconds, last_second or math.huge)
    world.show(second)
    studio.update()
    local typing = book.take_keys()
    if Engine.Input.WentDown(Engine.Input.Key.Escape) and not typing then
        Engine.Application.Quit()
    elseif second == last_second and player and not studio.is_waiting() then
        VLog.Log("The last second has passed")
        Engine.Application.Quit()
    end
end

-- The next three are called while `studio.update` runs.
function OnNetAsyncConnected(success, manager, connection)
    studio.connected(success, connection)
end

function OnNetRecv(type, connection)
    studio.receive(type)
end

function OnNetDisconnect(connection)
    studio.disconnected()
end

function Stop()
    studio.leave()
    VLog.Log("Goodbye")
end
