-- The hero's two buttons. "Strike" swings his sword: a beast in reach sparks and blinks, and
-- dissolves at the third hit. "Dash" leaves afterimages.

local bar = require "ui/bar"
local effects = require "game/effects"
local herd = require "game/herd"
local hero = require "game/hero"
local hints = require "ui/hints"
local notice = require "ui/notice"

local fight = {}

local REACH, FRIGHT, DASH = 1.8, 1.6, 4 -- metres
local LANDS = 0.28 -- seconds into the swing
local HITS = 3
local DISSOLVES = 1.3 -- seconds
local SHOWN_FOR = 4 -- seconds
local GHOST = Color.New(0.35, 0.7, 1, 0.8)

local victim, until_it_lands -- of the swing
local struck, dashed -- end the hints

-- The chosen one, or else the nearest.
local function beast_in_reach()
    local found, least = nil, math.huge
    for _, beast in ipairs(herd.within(REACH, hero.figure.place)) do
        local distance = beast == herd.chosen and 0 or beast.place:Distance(hero.figure.place)
        if distance < least and beast.hits ~= HITS then found, least = beast, distance end
    end
    return found
end

local function spark(beast)
    local info = AttachedFX.mStaticBuildInfo
    info:Reset()
    info.PSName, info.FxType = "hit", AttachedFX.TAttachedFxType.PlayOnceFx
    info.HideFxStrategy = FxManager.FxHideStrategy.NotHide
    info.StickMode:Set(FxStickMode.TStickMode.Spawn, "", Vector3.New(0, beast.size, 0))
    beast.model:AttachFx(info)
end

local function dissolve(beast)
    for _, other in ipairs(herd.within(FRIGHT, beast.place)) do
        if other.hits ~= HITS then herd.startle(other, hero.figure.place) end
    end
    beast.patience, beast.tapped = math.huge, nil
    beast.model:ConstantHighLightOff()
    beast.model:OpenCircleShadow(false)
    local each_frame = Engine.Time.delta / DISSOLVES
    beast.model:SetDynamicDissloveEffect(each_frame, 0, 1, Vector4.New(0, 0, 0, 0), "model/dissolve.kessab",
        function() herd.replace(beast) end)
end

local function hit(beast)
    beast.hits = (beast.hits or 0) + 1
    beast.resting, beast.patience = "stat", 6 -- it stays for the next
    beast:stop()
    spark(beast)
    soundManager.GetInstance():PlaySound("hero/hit", false, -1, -1)
    if beast.hits < HITS then return beast.model:SetBlinkEffect(0.3, 8) end
    dissolve(beast)
    struck()
end

-- A rider does neither.
local function is_on_foot()
    if hero.gait ~= "ride" then return true end
    notice.tell("fight", "Get off first: tap the beast", SHOWN_FOR)
end

local function strike()
    if not is_on_foot() then return end
    local model = hero.figure.model
    if not hero.strike(function() model:CloseWeaponTrail() end) then return end
    model:OpenWeaponTrail()
    victim, until_it_lands = beast_in_reach(), LANDS
    if victim then hero.figure:face(victim.place) end
end

local function dash()
    if not is_on_foot() then return end
    local model = hero.figure.model
    if not hero.dash(DASH, function() model:CloseMotionGhost() end) then return end
    model:OpenMotionGhost(true, GHOST, 0.03, 8, 0.5)
    effects.play("dust", hero.figure.place)
    dashed()
end

function fight.start()
    bar.add_action("Strike", "sword", strike)
    bar.add_action("Dash", "dash", dash)
    struck = hints.add("Walk up to a beast, and [FFD173]strike[-] it three times", "island")
    dashed = hints.add("[FFD173]Dash[-] leaves afterimages")
    effects.keep_ready("hit")
    effects.keep_ready("dust")
end

function fight.leave() victim = nil end

function fight.update(seconds)
    if not victim then return end
    until_it_lands = until_it_lands - seconds
    if until_it_lands > 0 then return end
    hit(victim)
    victim = nil
end

return fight
