-- The way out: asked whether to quit, the player says no, and then yes.

local player = require "tour/player"

return function()
    player.hand.answer(false)
    player.key "Escape"
    player.pass(0.5)
    player.stop "still there"
    player.hand.finish()
    player.hand.answer(true)
    player.key "Escape"
end
