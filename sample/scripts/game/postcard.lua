-- The screen "Postcard": a short film of the island, a photo and a voice note of the player's, and a
-- link. All but the film are the phone's services (docs/phone.md).

local bar = require "ui/bar"
local hints = require "ui/hints"
local look = require "ui/look"
local notice = require "ui/notice"
local say = require("ui/language").say
local sheet = require "ui/sheet"
local sounds = require "game/sounds"
local widgets = require "ui/widgets"

local postcard = {}

local LEFT = UIWidget.Pivot.Left
local SHOWN_FOR = 4 -- seconds

local photo, note -- a file's path, and a record's name with its seconds
local recording = false
local shown -- the widgets that answers go to, while the screen is open
local opened -- ends the hint

local function build_film(page)
    local well = widgets.sprite(page.object, "well", 0, page:row(284), 480, 276)
    local words = widgets.label(well.object, "", look.TEXT, 0, 0, { color = look.DIM })
    Util.LoadVideo("island", well.object, function(film, player)
        film.depth = well.depth + 1
        film:SetSize(464, 261)
        widgets.button(film, function()
            player.time = 0
            player:Play()
        end)
        player:Play()
    end, function()
        VLog.LogError "The film \"island\" can't be played"
        words.text = say "The film can't be played"
    end)
end

local function show_photo()
    if not (shown and photo) then return end
    local picture = shown.photo
    ImagePicker.GetInstance():ReadFileByWWWCallback(photo, picture, function()
        local shape = picture.mainTexture.width / picture.mainTexture.height
        local width, height = math.min(1, 1 / shape), math.min(1, shape) -- its middle square
        picture.uvRect = Engine.Rect.New((1 - width) / 2, (1 - height) / 2, width, height)
        picture:SetSize(96, 96)
    end)
end

local function pick_photo()
    local picker = ImagePicker.GetInstance()
    picker:OpenPhotoLibrary(function(ok, name)
        if not ok then return end
        photo = picker:getTempPath() .. name
        show_photo()
    end)
end

local function build_photo(page)
    local y = page:row(120)
    local well = widgets.sprite(page.object, "well", -184, y, 112, 112)
    widgets.sprite(well.object, "icon_sun", 0, 0, 48, 48, look.DIM)
    shown.photo = UITexture.Create(well.object)
    shown.photo.name, shown.photo.depth = "Photo", well.depth + 2
    widgets.label(page.object, "Your photo", look.TEXT, -112, y, { pivot = LEFT })
    widgets.gold_button(page.object, "Choose", 164, y, 160, pick_photo)
    show_photo()
end

local function show_note(words)
    if not shown then return end
    shown.record.text = say(recording and "Stop" or "Record")
    shown.note.text = words or note and say("Your voice note: %s s", note.seconds) or say "Add a voice note"
end

local function on_recorded(ok, name, seconds)
    recording = false
    if not ok then return show_note(say "There is no microphone") end
    if note and note.name ~= name then SoundRecorder.GetInstance():RemoveRecord(note.name) end
    note = { name = name, seconds = seconds }
    show_note()
end

local function on_volume(volume)
    if recording then show_note(say "Speak" .. " [FFD173]" .. string.rep("|", 1 + volume / 4)) end
end

local function record_or_stop()
    if recording then return SoundRecorder.GetInstance():StopRecord() end
    recording = true
    show_note(say "Speak")
    SoundRecorder.GetInstance():StartRecord(on_recorded, on_volume)
end

local function play_note()
    if recording then return end
    if not note then return notice.tell("postcard", "Record a voice note first", SHOWN_FOR) end
    SoundRecorder.GetInstance():PlayRecord(note.name)
end

local function build_link(page)
    if not MobileTable.news_url then return page:text("No news without the studio's servers") end
    local link = widgets.label(page.object, "[u]News from the island", look.TEXT, 0, page:row(36))
    link.color = look.GOLD
    UIEventListener.Get(widgets.touchable(link)).on_click = function()
        WebViewUtil.Load(MobileTable.news_url)
    end
end

local function fill(page)
    shown = {}
    build_film(page)
    build_photo(page)
    shown.note = page:text("")
    shown.record = page:buttons({ "Record", record_or_stop }, { "Listen", play_note })
    show_note()
    page:rule()
    build_link(page)
    sounds.hush(true)
    opened()
end

local function closed()
    shown = nil
    if recording then SoundRecorder.GetInstance():StopRecord() end
    SoundRecorder.GetInstance():EndRecord()
    sounds.hush(false)
end

function postcard.start()
    opened = hints.add("Make a [FFD173]Postcard[-], with your photo and your voice")
    bar.add("Postcard", "film", sheet.new("Postcard", fill, closed))
end

return postcard
