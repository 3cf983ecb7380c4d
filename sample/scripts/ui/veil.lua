-- Transitions: the screen stands still as it is, and then gives way to what is behind it by then.
--
--     veil.star(function() change_the_scene() end)

local veil = {}

local SECONDS = 1.2

local change, progress -- of the one that runs
local began -- the frame at whose end its picture is taken

local function begin(behind)
    change, progress, began = behind, 0, Engine.Time.frame
    return Veilcast.Instance
end

function veil.star(behind)
    begin(behind):TransitionMaskFX("V/Transition/Mask", "model/auxTexture/commonTexture/mask.kessab", "")
end

function veil.ripple(behind) begin(behind):TransitionRippleFX("V/Transition/Ripple", 50, 100) end

function veil.update(seconds)
    if not progress or Engine.Time.frame == began then return end
    if change then
        change()
        change = nil
    end
    progress = progress + seconds / SECONDS
    if progress < 1 then return Veilcast.Instance:SetProgress(progress) end
    progress = nil
    Veilcast.Instance:cleanup()
end

return veil
