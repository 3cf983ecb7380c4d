-- The other visitors: the game server tells where they go, and hears where the hero goes. What they
-- say in the chat shows over their heads, and the hero's words over his.

local chat = require "game/journal/chat"
local figures = require "game/figures"
local hero = require "game/hero"
local hints = require "ui/hints"
local maps = require "game/maps"
local speech = require "game/speech"
local story = require "game/story"
local studio = require "game/studio"
local tags = require "game/tags"

local visitors = {} -- by the server's numbers: { id, name, map, place, figure }

local GO, WENT, LEFT = 5, 6, 7 -- the types of the messages
local SPEED = 1.4 -- metres in a second
local STEP = 0.1 -- metres: less is no news
local OUTFITS = { -- hair and coat, by the server's numbers
    { "guest_hair", "guest_coat" },
    { "guest_hair2", "guest_coat2" },
    { "hero_hair", "guest_coat" },
    { "guest_hair", "guest_coat2" },
    { "guest_hair2", "hero_coat" },
}

local told -- where the server knows the hero to be, or to go to
local greeted = function() end -- ends the hint

local function remove_figure(visitor)
    if not visitor.figure then return end
    if visitor.tag then visitor.tag:remove() end
    visitor.figure:destroy()
    visitor.figure, visitor.tag = nil, nil
end

-- While the bundles of a look are still to come, a wisp of light stands there.
local function add_figure(visitor)
    local guest = figures.look("hero", "body")
    for _, part in ipairs(OUTFITS[(visitor.id - 1) % #OUTFITS + 1]) do
        guest:addPartElement(part:match("_(%a+)"), part, part .. "_mat")
    end
    visitor.figure = figures.new(figures.Type.OtherRole, guest, visitor.place, Vector3.back, function(figure)
        visitor.tag = tags.new(figure, visitor.name, { rank = tags.VISITOR })
    end)
    visitor.figure.speed = SPEED
end

-- A story is the hero's alone: nobody else walks before its cameras.
local function hide_from_story()
    local hidden = story.camera() ~= nil
    for _, visitor in pairs(visitors) do
        local figure = visitor.figure
        if figure and figure.ready then figure.model:SetHideObject(hidden) end
    end
end

studio.on[WENT] = function()
    local id, name, map, x, z = Protocal.ReadFMT("Is32s16ff")
    local visitor = visitors[id] or { id = id }
    visitors[id] = visitor
    visitor.name, visitor.map, visitor.place = name, map, Vector3.New(x, 0, z)
    if map ~= maps.current then return remove_figure(visitor) end
    if visitor.figure then visitor.figure:walk_to(visitor.place) else add_figure(visitor) end
end

studio.on[LEFT] = function()
    local id = Protocal.ReadFMT("I")
    if visitors[id] then remove_figure(visitors[id]) end
    visitors[id] = nil
end

table.insert(chat.on_words, function(id, words)
    if id == 0 then
        greeted()
        return speech.say(hero.figure, words)
    end
    local figure = visitors[id] and visitors[id].figure
    if not figure or not figure.ready then return end
    speech.say(figure, words)
    if figure.goal then return end
    figure:face(hero.figure.place)
    figure:perform("wave")
end)

return {
    start = function()
        CommonConst.ModelUseEmptyDummySceneObject = false
        ModelDataManager.Instance:SetModelDefaultResPath(figures.Type.OtherRole, "world/wisp.kessab")
        if MobileTable.game_port then greeted = hints.add("Say hello to Mira in the [FFD173]Journal[-]") end
    end,

    arrive = function(map)
        for _, visitor in pairs(visitors) do
            if visitor.map == map then add_figure(visitor) end
        end
    end,

    leave = function()
        for _, visitor in pairs(visitors) do remove_figure(visitor) end
        told = nil
    end,

    update = function()
        hide_from_story()
        if not studio.joined then
            for id, visitor in pairs(visitors) do
                remove_figure(visitor)
                visitors[id] = nil
            end
            told = nil
            return
        end
        local place = hero.figure.goal or hero.figure.place
        if told and told:Distance(place) < STEP then return end
        told = place
        studio.send(GO, "s16ff", maps.current, place.x, place.z)
    end,
}
