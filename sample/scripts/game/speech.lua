-- What anybody says shows over their head for a while.
--
--     speech.say(figure, "What a fine day!")           see "game/figures"

local tags = require "game/tags"

local speech = {}

local SHOWN_FOR = 6 -- seconds
local WIDEST = 340

local bubbles = {} -- by figure: { tag, left = seconds }

local function hush(figure)
    bubbles[figure].tag:remove()
    bubbles[figure] = nil
end

function speech.say(figure, words)
    if not figure.ready then return end
    if bubbles[figure] then hush(figure) end
    local tag = tags.new(figure, words, { rank = tags.SPEECH, widest = WIDEST })
    bubbles[figure] = { tag = tag, left = SHOWN_FOR }
end

function speech.leave()
    for figure in pairs(bubbles) do hush(figure) end
end

function speech.update(seconds)
    for figure, bubble in pairs(bubbles) do
        bubble.left = bubble.left - seconds
        if bubble.left < 0 or not figure.ready then hush(figure) end
    end
end

return speech
