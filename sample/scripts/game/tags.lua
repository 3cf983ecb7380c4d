-- Tags stand over figures: their names, and what they say. They lie behind all other widgets. Where two
-- would meet, the one of lower rank gives way: what somebody says moves up, and a name goes until there
-- is room again. No beast's name lies on the hero either.
--
--     local tag = tags.new(figure, "Mira", { rank = tags.VISITOR, color = look.WHITE })
--     tag:remove()

local camera = require "game/camera"
local hud = require "ui/hud"
local look = require "ui/look"
local widgets = require "ui/widgets"

local tags = { SPEECH = 1, HERO = 2, VISITOR = 3, BEAST = 4 } -- ranks

local BEHIND = 4 -- the depth of their panel
local CLEAR, DARK = 0.55, 0.85 -- plates, of names and of speech
local FADE = 0.15 -- seconds
local OVER_NAME = 42 -- units from the head to what it says
local GAP = 4
local GIRTH = 0.4 -- of the hero's height

local Tag = {}
Tag.__index = Tag

local all = {} -- the highest rank first
local panel

local function keep_over(tag)
    local object = tag.figure.model:GetTransform() -- another, with some changes of looks
    if object then tag.anchor.position = object.position + Vector3.up * tag.figure.tall end
end

-- The style has a `rank`, and may have a `color`, a `size`, and the `widest` that a line may be.
function tags.new(figure, text, style)
    if not panel then
        panel = UIPanel.Create(hud.object)
        panel.depth = BEHIND
    end
    local tag = setmetatable({ figure = figure, rank = style.rank, share = 0 }, Tag)
    tag.anchor = Engine.SceneObject.New("Over a head").transform
    tag.anchor.object:KeepAcrossScenes()
    keep_over(tag)
    tag.holder = WDGTTools.AddChild(panel.object)
    UIFollowTarget.Create(tag.holder.transform, tag.anchor)

    tag.body = WDGTTools.AddWidget(tag.holder)
    tag.body.alpha = 0
    -- Players' words are no markup.
    local label = widgets.label(tag.body.object, text, style.size or look.SMALL, 0, 0,
        { supportEncoding = false, color = style.color or look.WHITE })
    if style.widest and label.width > style.widest then
        label.overflowMethod, label.width = UILabel.Overflow.ResizeHeight, style.widest
    end
    local size = label.printedSize
    tag.width, tag.height = size.x + 24, size.y + 12
    local plate = widgets.sprite(tag.body.object, "card", 0, 0, tag.width, tag.height, look.NIGHT)
    plate.alpha = style.rank == tags.SPEECH and DARK or CLEAR

    local place = 1
    while all[place] and all[place].rank <= tag.rank do place = place + 1 end
    table.insert(all, place, tag)
    return tag
end

function Tag:remove()
    for i, other in ipairs(all) do
        if other == self then table.remove(all, i) end
    end
    self.holder:SetActive(false) -- at once: it is destroyed when the frame ends
    Engine.SceneObject.Destroy(self.holder)
    Engine.SceneObject.Destroy(self.anchor.object)
end

-- The first of those before it that it would meet.
local function in_the_way(tag, number)
    for i = 1, number - 1 do
        local other = all[i]
        if other.shows and math.abs(other.x - tag.x) < (other.width + tag.width) / 2
            and math.abs(other.y - tag.y) < (other.height + tag.height) / 2 + GAP then
            return other
        end
    end
end

-- The units from that figure's head to its feet, on the screen.
local function stature(tag)
    local head, eye = tag.anchor.position, camera.main
    local pixels = eye:WorldToScreen(head).y - eye:WorldToScreen(head - Vector3.up * tag.figure.tall).y
    return pixels * math.max(1600 / eye.pixelWidth, 900 / eye.pixelHeight)
end

local function lies_on_hero(tag)
    for _, own in ipairs(all) do
        if own.rank == tags.HERO then
            local high = stature(own)
            return math.abs(own.x - tag.x) < (high * GIRTH + tag.width) / 2
                and tag.y < own.y and tag.y > own.y - high - tag.height
        end
    end
end

function tags.update(seconds)
    for number, tag in ipairs(all) do
        keep_over(tag)
        local place = tag.holder.transform.localPosition
        tag.x = place.x
        tag.y = place.y + tag.height / 2 + (tag.rank == tags.SPEECH and OVER_NAME or 0)
        local other = in_the_way(tag, number)
        while other and tag.rank == tags.SPEECH do
            tag.y = other.y + (other.height + tag.height) / 2 + GAP + 1
            other = in_the_way(tag, number)
        end
        tag.shows = not other and place.z > -1 -- and not behind the camera
            and not (tag.rank == tags.BEAST and lies_on_hero(tag))
        tag.share = math.max(0, math.min(tag.share + (tag.shows and seconds or -seconds) / FADE, 1))
        tag.body.alpha = tag.share
        widgets.place(tag.body, 0, tag.y - place.y)
    end
end

return tags
