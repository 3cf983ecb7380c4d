-- The shrine's story, "bundles/story/shrine". Its first cutscene is two shots. The second is the
-- frame for a timeline, whose camera flies to the crystal: so "Skip" has only one thing to stop.

local camera = require "game/camera"
local finish = require "game/finish"
local hero = require "game/hero"
local hud = require "ui/hud"
local look = require "ui/look"
local maps = require "game/maps"
local mount = require "game/mount"
local say = require("ui/language").say
local shards = require "game/shards"
local widgets = require "ui/widgets"
local windows = require "ui/windows"
local world = require "game/world"

local story = {} -- and whether it is `playing`

local CAPTIONS = {
    sleep = "For a thousand years the light slept in this stone,",
    stranger = "until a stranger stepped into its ring.",
    waking = "It has been [FFD173]awake[-] ever since.",
}
local SHOTS = { { clipName = "far", transformPath = "Far" }, { clipName = "near", transformPath = "Near" } }
local STAND = Vector3.New(0, 0, -1.25) -- the hero's place, from the shrine
local ASIDE = Vector3.New(-0.6, 0, -4.6) -- where his mount waits, and hides neither from any camera
local BAND = 104 -- so much of the screen is black, above and below

local driver, director
local cameras = {} -- one at a time is active
local caption

local function build_window(object)
    for _, edge in ipairs({ "Top", "Bottom" }) do
        widgets.sprite(widgets.find(object, edge), "card", 0, 0, 8000, 2 * BAND, Color.New(0, 0, 0))
    end
    caption = widgets.label(widgets.find(object, "Bottom"), "", look.HEADING, 0, BAND / 2, { color = look.WHITE })
    local skip = widgets.gold_button(widgets.find(object, "Corner"), "Skip", -100, -BAND / 2, 150,
        function() driver:Stop() end)
    skip:GetComponent(UISprite).depth = 1
end

local window = windows.new {
    layout = "story",
    fill = build_window,
    closed = function() caption = nil end,
    back = function()
        driver:Stop()
        return true
    end,
}

local function on_event(what, name)
    if what == "common_event" then
        director:Play()
    elseif caption then
        caption.text = what == "open" and say(CAPTIONS[name]) or ""
    end
end

-- One that hasn't come, and may never, holds up nobody.
table.insert(maps.held_by, function() return #cameras > 0 end)

-- The story's cameras and window take the place of the game's, or give it back.
local function set_playing(playing)
    story.playing = playing
    camera.main.enabled = not playing
    hud.object:SetActive(not playing)
    if playing then windows.show(window) else windows.close() end
end

local function on_complete()
    set_playing(false)
    cameras = {}
    UIFadeInOutPanel.BeginFade():Init(0.5, Color.New(0, 0, 0), UIFadeInOutPanel.FADEMODE.FADE_OUT, nil)
end

-- The one that shows it now.
function story.camera()
    for _, one in ipairs(cameras) do
        if one.enabled and one.object.activeSelf then return one end
    end
end

local function prepare_timeline(root, crystal)
    director = root:GetComponent(Playables.PlayableDirector)
    local tracks = TimelineHelper.GetAssetOutputs(director.playableAsset)
    TimelineHelper.InitVirtualCameraTrack(SHOTS, root, tracks[1], tracks[2])
    root:GetComponent(TLEventProxy).luacb = function() shards.burst(crystal) end
end

function story.play()
    if story.playing then return end
    story.playing = true
    driver = driver or CinemaCutsceneMgr.New()
    driver:SetGuiEventCallback(on_event)
    driver.onComplete = function() story.playing = false end
    driver:LoadCinema("shrine", function(root)
        if maps.current ~= "island" then return driver:Stop() end -- the player has left meanwhile
        driver.onComplete = on_complete
        local crystal = world.crystal(1)
        root.transform.position = crystal.parent.position
        hero.figure:stop()
        hero.figure:put(crystal.parent.position + STAND, Vector3.forward)
        mount.wait_at(crystal.parent.position + ASIDE, Vector3.forward)
        for i, name in ipairs({ "Wide", "Shoulder", "Flying" }) do
            cameras[i] = widgets.find(root, name, Engine.Camera)
            finish.give(cameras[i])
        end
        prepare_timeline(root, crystal)
        driver:LoadCinemaAudio("Cutscene/Sound", "sound/story/call")
        set_playing(true)
        driver:Play()
    end)
end

return story
