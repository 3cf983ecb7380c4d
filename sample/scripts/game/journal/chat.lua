-- The chat: one rich label with colours, faces that move, and links to things in the bag. What the
-- player types goes to the game server, and shows when that repeats it.

local look = require "ui/look"
local say = require("ui/language").say
local studio = require "game/studio"
local widgets = require "ui/widgets"

local chat = { -- the journal sets `on_link(item)`
    on_words = {}, -- functions that get who has spoken, by the server's number, and the words
}

local SAY, SAID = 3, 4 -- the types of the messages
local LINK = 1 -- the id of its event
local KEPT, WIDTH = 30, 730 -- lines, and their width
local OWN = "FFD173" -- the player's colour
local COLORS = { "FF8FC0", "9FE8C0", "9FD8FF", "FF9C6B", "C9C4F0" } -- the others', by the server's numbers
local FACES = { { "glad", ":)" }, { "wink", ";)" }, { "wow", ":o" }, { "love", "<3" } }

local lines = {}
local label

local function colored(color, markup) return ("<font color='#%s'>%s</font>"):format(color, markup) end

local function link(item, text)
    return ("<event id='%d' param='%s' scroll='true'><u>%s</u></event>")
        :format(LINK, item, colored("6FE3E8", text))
end

-- Players write no markup: their brackets become others, and their smileys faces.
local HARMLESS = { ["<"] = "‹", [">"] = "›", ["["] = "(", ["]"] = ")", ["\\"] = "/" }
local FACE = "<sprite atlas='faces' sprite='$1' sprite='$2' interval='0.5' width='34' height='34'/>"

local function plain(text) return (text:gsub("%p", HARMLESS)) end

local function with_faces(text)
    text = plain(text)
    for _, face in ipairs(FACES) do
        text = text:gsub(plain(face[2]):gsub("%p", "%%%0"), (FACE:gsub("%$", face[1])))
    end
    return text
end

local function show_lines()
    if not label then return end
    local all = table.concat(lines, "<br>")
    label.text = ("<font size='%d' align='center'>%s</font>"):format(look.TEXT, all)
end

local function add_line(name, color, markup)
    table.insert(lines, colored(color, plain(name) .. ":") .. " " .. markup)
    if #lines > KEPT then table.remove(lines, 1) end
    show_lines()
end

add_line("Jörg", "9FD8FF", "Caught a " .. link("golden_fish", "golden fish") .. " off the pier!")
add_line("Captain Wren", "FF9C6B", with_faces("Welcome ashore! The ferry waits until dusk :)"))
add_line("Mira", "FF8FC0", "Look what I found by the pillars: " .. link("blue_ring", "a blue ring")
    .. with_faces(" :o"))
add_line("小林", "9FE8C0", with_faces("风景真好，下次带朋友来！<3"))
add_line("Old Tobias", "C9C4F0", "In my day the crystals were <b>twice</b> as bright, and the gulls "
    .. "were <gradient top='#FFF5CC' bottom='#F2A847'>made of gold</gradient>. Nobody believes me.")
add_line("Mira", "FF8FC0", with_faces("Of course we do, Tobias ;)"))

studio.on[SAID] = function()
    local id, name, words = Protocal.ReadFMT("Is32s128")
    add_line(name, id == 0 and OWN or COLORS[(id - 1) % #COLORS + 1], with_faces(words))
    for _, listener in ipairs(chat.on_words) do listener(id, words) end
end

local function speak(field)
    local words = widgets.typed(field)
    field.value = ""
    if not words or studio.send(SAY, "s128", words) then return end
    add_line(studio.player, OWN, with_faces(words) .. colored("8580B8", " <i>(" .. say "offline" .. ")</i>"))
end

local function build_lines(page)
    local view, rows = widgets.list(page, -8, 14, WIDTH + 20, 436, 0)
    view.contentPivot = UIWidget.Pivot.Bottom
    label = UIRichlabel.Create(rows.object, "", WIDTH, 40)
    label.align, label.lineInterval = UIRichlabel.UIHAlign.UIAlign_AtLeft, 14
    label.pivot = UIWidget.Pivot.Top
    label:AddCallback(LINK, function(_, item) chat.on_link(item) end)
    label.layoutCallback = function(laid_out, _, heights, count)
        laid_out.height = heights + count * laid_out.lineInterval
        view:ResetPosition()
    end
    show_lines()
end

function chat.build(page)
    UIRichlabel.isWordWrapEnabled = true
    build_lines(page)
    local field = widgets.field(page, "Say something", -190, -262, 412, speak)
    field.characterLimit = 40 -- of up to three bytes each
    for i, face in ipairs(FACES) do
        local sprite = UISprite.Create(face[1], page, "faces", face[1] .. "2")
        widgets.place(sprite, 54 * i, -262)
        sprite.PerfectAfterLoad = false
        sprite:SetDimensions(48, 48)
        widgets.button(sprite, function() field.value = field.value .. face[2] end)
    end
    widgets.gold_button(page, "Send", 326, -264, 140, function() speak(field) end)
end

function chat.forget() label = nil end

return chat
