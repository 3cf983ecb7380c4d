-- What anybody says shows over their head for a while.
--
--     speech.say(figure, "What a fine day!")           see "game/figures"
--     local holder = speech.over(figure)               an object of the UI that stays over the head

local hud = require "ui/hud"
local look = require "ui/look"
local widgets = require "ui/widgets"

local speech = {}

local SHOWN_FOR = 6 -- seconds
local WIDEST = 340
local ABOVE = 80 -- units on the screen, from the head
local OVER_NAMES = 20 -- its depth

local bubbles = {} -- by figure: { object, left = seconds }

function speech.over(figure)
    local holder = WDGTTools.AddChild(hud.object)
    UIFollowTarget.Create(holder.transform, figure.model:GetBoneByName("Bip_Head"))
    return holder
end

local function hush(figure)
    bubbles[figure].object:SetActive(false) -- at once: it is destroyed when the frame ends
    Engine.SceneObject.Destroy(bubbles[figure].object)
    bubbles[figure] = nil
end

function speech.say(figure, words)
    if not figure.ready then return end
    if bubbles[figure] then hush(figure) end
    local holder = speech.over(figure)
    local plate = widgets.sprite(holder, "card", 0, 0, 100, 40, look.NIGHT)
    plate.alpha, plate.depth = 0.85, OVER_NAMES
    plate.pivot = UIWidget.Pivot.Bottom
    widgets.place(plate, 0, ABOVE)
    -- Players' words are no markup.
    local label = widgets.label(plate.object, words, look.SMALL, 0, 0, { supportEncoding = false })
    label.depth = OVER_NAMES + 1
    if label.width > WIDEST then
        label.overflowMethod = UILabel.Overflow.ResizeHeight
        label.width = WIDEST
    end
    local size = label.printedSize
    plate:SetDimensions(size.x + 36, size.y + 18)
    label.transform.localPosition = Vector3.New(0, plate.height / 2, 0)
    widgets.pop_up(plate.object)
    bubbles[figure] = { object = holder, left = SHOWN_FOR }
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
