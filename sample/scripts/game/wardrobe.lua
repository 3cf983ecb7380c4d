-- The wardrobe shows a twin of the hero on a polished floor. Dragging turns him, and both wear the
-- coat that is chosen.

local bar = require "ui/bar"
local figures = require "game/figures"
local hero = require "game/hero"
local hints = require "ui/hints"
local look = require "ui/look"
local sheet = require "ui/sheet"
local widgets = require "ui/widgets"

local wardrobe = {} -- and, while it is open, the `twin` and his `preview`

local WIDTH, HEIGHT = 464, 560
local COAT_NAMES = { "Traveller", "Festive" }
local NO_FIGURE = 0 -- the twin's key

local outfit -- the twin's
local chosen -- ends the hint

local function show(sprite)
    local preview = AvatarManager.GetInstance():CreateAvatar(wardrobe.twin, WIDTH, HEIGHT, 1.25, false)
    if not preview then return end
    wardrobe.twin:ImmediateDir(Vector3.New(0.35, 0, 1))
    preview:SetUiSprite(sprite, true)
    preview:CreateAvatarPreview(sprite)
    preview:SetCameraArg(Vector3.New(0, 1.9, 0), Vector3.New(13, 180, 0), 30)
    preview:SetOpenMirror(true, 0, true, true, false, 0.7, 0.45)
    preview:SetOpenShadow(true, Color.New(0.02, 0.01, 0.08, 0.7), Vector4.New(-3, 6, 5, 0), 0.3)
    preview:SetOpenSelfShadow(true, 512, 2.5, 1.2, Vector3.New(0.5, -0.7, -0.5), Vector3.New(0, 0.9, 0),
        Color.New(0.3, 0.3, 0.4))
    wardrobe.preview = preview
end

local function fill(page)
    local stage = widgets.sprite(page.object, "card", 0, page:row(HEIGHT + 16), WIDTH, HEIGHT, look.CARD)
    local sprite = UISprite.Create("Twin", stage.object)
    sprite.depth = stage.depth + 1

    outfit = hero.new_outfit(hero.outfit.worn)
    wardrobe.twin = ModelDataManager.Instance:CreateModelData(NO_FIGURE, figures.Type.MainRole,
        function() show(sprite) end, hero.look(outfit.worn))

    page:text("Drag to turn around")
    page:choice(COAT_NAMES, hero.coat == hero.COATS[1] and 1 or 2, function(number)
        hero.wear(hero.COATS[number])
        chosen()
    end)
end

local function close()
    if wardrobe.preview then wardrobe.preview:Destroy() end
    wardrobe.twin:Destroy()
    wardrobe.twin, wardrobe.preview = nil, nil
end

function wardrobe.start()
    chosen = hints.add("Try on another coat in the [FFD173]Wardrobe[-]")
    bar.add("Wardrobe", "coat", sheet.new("Wardrobe", fill, close))
end

local function show_coat()
    local twin = wardrobe.twin
    wardrobe.preview:RefreshAvatar()
    twin:SetAnimation("wave", ModelData.WrapMode.Once, ModelData.EAnimCrossFadeType.True, 0)
    twin:RegisterAnimCallback("wave", function()
        twin:SetAnimation("stat", ModelData.WrapMode.Loop, ModelData.EAnimCrossFadeType.True, 0)
    end, ModelData.AnimCBMode.AnimCBOnce, 1, true)
end

function wardrobe.update()
    if wardrobe.preview then hero.dress(wardrobe.twin, outfit, show_coat) end
end

return wardrobe
