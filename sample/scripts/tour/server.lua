-- The game server hangs up, and the game joins it again.

local player = require "tour/player"
local studio = require "game/studio"

return function()
    local request = HttpManager.New()
    request:SetUrl(MobileTable.hang_up_url)
    request:AsyncHttpRequest()
    player.stop("lost server", function() return not studio.joined end)
    player.stop("the server again", function() return studio.joined end)
end
