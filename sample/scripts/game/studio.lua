-- The studio's servers: a web service with the news, and the game server. The launch configuration
-- tells where they are (`MobileTable`); without it the game goes on alone.

local studio = {}

local JOIN, GREETING = 1, 2 -- the types of the messages

local net, connection, name
local when_read, when_greeted -- who still waits for an answer

function studio.is_waiting()
    return when_read ~= nil or when_greeted ~= nil
end

function studio.read_news(callback)
    if not MobileTable.news_url then return end
    when_read = callback
    local request = HttpManager.New()
    request:SetUrl(MobileTable.news_url)
    request:SetCallBackFunc(function(code, text)
        when_read = nil
        callback(code == 1 and text or "none, the service can't be reached")
    end)
    request:AsyncHttpRequest()
end

function studio.join(own_name, callback)
    if not MobileTable.game_port then return end
    net = NetManager.GetInstance()
    net:OnInit()
    net:Start()
    if net:ConnectAsyn(MobileTable.game_host, MobileTable.game_port, 5000) >= 0 then
        name, when_greeted = own_name, callback
    end
end

-- Whatever the game server sends comes in here, and so do news of the connection: the client calls
-- the functions for them in `main.lua`, and those call the next three.
function studio.update()
    if net then net:Update() end
end

function studio.connected(success, id)
    if not success then
        when_greeted = nil
        VLog.LogWarning("The game server can't be reached")
        return
    end
    connection = id
    Protocal.WriteBegin(JOIN)
    Protocal.WriteFMT("s32", name)
    Protocal.Send(connection)
end

function studio.receive(type)
    if type ~= GREETING or not when_greeted then return end
    local greet = when_greeted
    when_greeted = nil
    greet((Protocal.ReadFMT("s64")))
end

function studio.disconnected()
    connection, when_greeted = nil, nil
    VLog.LogWarning("The game server has hung up")
end

function studio.leave()
    if not net then return end
    if connection then net:Disconnect(connection) end
    net:Stop()
    net:OnDestroy()
    net = nil
end

return studio
