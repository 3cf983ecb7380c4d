-- The studio's servers: a web service with the news, and the game server. The launch configuration
-- tells where they are (`MobileTable`); without it the game goes on alone.
--
--     studio.on[CHAT] = function() print(Protocal.ReadFMT("s32")) end
--     studio.send(CHAT, "s32", "hello")
--
-- When the game server is lost, it says so on the screen, and joins again as soon as it can.

local notice = require "ui/notice"

-- `on` has a function for each type of message. `player` is the name, once that has joined. `joined` is
-- true from the server's greeting until the connection ends.
local studio = { on = {}, joined = false }

local JOIN, GREETING = 1, 2 -- the types of the messages
local PATIENCE, PAUSE = 5, 3 -- seconds: for an answer, and before it tries again

local net, connection
local reading, joining -- answers are still to come
local pause -- seconds that are left of it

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

local function lose(why)
    VLog.LogWarning(why)
    notice.tell("studio", "The island's server can't be reached. Trying again ...")
    studio.joined, connection, joining, pause = false, nil, false, PAUSE
end

local function connect()
    joining = net:ConnectAsyn(MobileTable.game_host, MobileTable.game_port, PATIENCE * 1000) >= 0
    if not joining then lose(net:GetErrorCode()) end
end

-- Under that name the game server knows the player.
function studio.join(name)
    studio.player = name
    if not MobileTable.game_port then return end
    net = NetManager.GetInstance()
    net:OnInit()
    net:Start()
    connect()
end

studio.on[GREETING] = function()
    joining, studio.joined = false, true
    notice.tell("studio")
    VLog.Log("The server says: {0}", (Protocal.ReadFMT("s64")))
end

function studio.start()
    read_news()
    -- The phone asks the player for their account. On the desktop, "package/desktop.json" answers.
    PlatformSDK.GetInstance():OpenLogin(function() VLog.Log("Logged in") end)
end

-- The client calls the next three functions while this one runs.
function studio.update(seconds)
    if not net then return end
    net:Update()
    if not pause then return end
    pause = pause - seconds
    if pause < 0 then
        pause = nil
        connect()
    end
end

function OnNetAsyncConnected(success, manager, id)
    if not success then return lose("The game server can't be reached") end
    connection = id
    studio.send(JOIN, "s32", studio.player)
end

function OnNetRecv(type)
    if studio.on[type] then studio.on[type]() end
end

function OnNetDisconnect() lose("The game server has hung up") end

function studio.stop()
    if not net then return end
    if connection then net:Disconnect(connection) end
    net:Stop()
    net:OnDestroy()
    net, connection = nil, nil
end

return studio
