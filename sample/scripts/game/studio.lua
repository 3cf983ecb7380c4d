-- The studio's servers: a web service with the news, and the game server. The launch configuration
-- tells where they are (`MobileTable`); without it the game goes on alone.

local studio = {}

local JOIN, GREETING = 1, 2 -- the types of the messages

local waiting = 0
local net, connection, name, greeted

function studio.is_waiting() return waiting > 0 end

function studio.read_news(read)
    if not MobileTable.news_url then return end
    waiting = waiting + 1
    local request = HttpManager.New()
    request:SetUrl(MobileTable.news_url)
    request:SetCallBackFunc(function(code, text)
        waiting = waiting - 1
        read(code == 1 and text or "none, the service can't be reached")
    end)
    request:AsyncHttpRequest()
end

function studio.join(own_name, when_greeted)
    if not MobileTable.game_port then return end
    name, greeted = own_name, when_greeted
    net = NetManager.GetInstance()
    net:OnInit()
    net:Start()
    if net:ConnectAsyn(MobileTable.game_host, MobileTable.game_port, 5000) >= 0 then
        waiting = waiting + 1
    end
end

-- Messages and news of the connection come only in here.
function studio.update()
    if net then net:Update() end
end

function studio.connected(success, id)
    if not success then
        waiting = waiting - 1
        VLog.LogWarning("The game server can't be reached")
        return
    end
    connection = id
    Protocal.WriteBegin(JOIN)
    Protocal.WriteFMT("s32", name)
    Protocal.Send(connection)
end

function studio.receive(type)
    if type ~= GREETING then return end
    waiting = waiting - 1
    greeted((Protocal.ReadFMT("s64")))
end

function studio.leave()
    if not net then return end
    if connection then net:Disconnect(connection) end
    net:Stop()
    net:OnDestroy()
    net = nil
end

return studio
