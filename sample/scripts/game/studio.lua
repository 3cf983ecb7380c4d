-- The studio's servers: a web service with the news, and the game server. The launch configuration
-- tells where they are (`MobileTable`); without it the game goes on alone.
--
--     studio.on[CHAT] = function() print(Protocal.ReadFMT("s32")) end
--     studio.send(CHAT, "s32", "hello")

-- `on` has a function for each type of message. `player` is the name, once that has joined.
local studio = { on = {} }

local JOIN, GREETING = 1, 2 -- the types of the messages

local net, connection
local reading, joining -- answers are still to come

function studio.is_waiting() return reading or joining or not studio.player end

-- False without a connection.
function studio.send(type, format, ...)
    if not connection then return false end
    Protocal.WriteBegin(type)
    Protocal.WriteFMT(format, ...)
    Protocal.Send(connection)
    return true
end

local function read_news()
    if not MobileTable.news_url then return end
    reading = true
    local request = HttpManager.New()
    request:SetUrl(MobileTable.news_url)
    request:SetCallBackFunc(function(code, text)
        reading = false
        VLog.Log("News: {0}", code == 1 and text or "none, the service can't be reached")
    end)
    request:AsyncHttpRequest()
end

-- Under that name the game server knows the player.
function studio.join(name)
    studio.player = name
    if not MobileTable.game_port then return end
    net = NetManager.GetInstance()
    net:OnInit()
    net:Start()
    joining = net:ConnectAsyn(MobileTable.game_host, MobileTable.game_port, 5000) >= 0
end

studio.on[GREETING] = function()
    joining = false
    VLog.Log("The server says: {0}", (Protocal.ReadFMT("s64")))
end

function studio.start()
    read_news()
    -- The phone asks the player for their account. On the desktop, "package/desktop.json" answers.
    PlatformSDK.GetInstance():OpenLogin(function() VLog.Log("Logged in") end)
end

-- The client calls the next three functions while this one runs.
function studio.update()
    if net then net:Update() end
end

function OnNetAsyncConnected(success, manager, id)
    if not success then
        joining = false
        VLog.LogWarning("The game server can't be reached")
        return
    end
    connection = id
    studio.send(JOIN, "s32", studio.player)
end

function OnNetRecv(type)
    if studio.on[type] then studio.on[type]() end
end

function OnNetDisconnect()
    connection, joining = nil, false
    VLog.LogWarning("The game server has hung up")
end

function studio.stop()
    if not net then return end
    if connection then net:Disconnect(connection) end
    net:Stop()
    net:OnDestroy()
    net, connection = nil, nil
end

return studio
