-- The game's look: sprites, labels and controls out of the atlas "book". Each is made at a place in
-- its parent, on a screen of 1600 x 900.

local widgets = {
    GOLD = Color.New(1, 0.82, 0.45),
    PALE = Color.New(0.76, 0.74, 0.93),
    NIGHT = Color.New(0.05, 0.04, 0.13),
}

local LABELS = 10 -- so much above the sprites: then each kind needs only one draw call

local atlas

local function load_atlas()
    local object = SyncResLoader.LoadSceneObjectFromBundle("gui/Atlas/book.kessab")
    atlas = object:GetComponent(UIAtlas)
    local shaders = ShaderManager.GetInstance()
    atlas.spriteMaterial.shader = shaders:FindShader("Unlit/Transparent Colored")
end

function widgets.place(thing, x, y)
    thing.transform.localPosition = Vector3.New(x, y, 0)
    return thing
end

local function set_all(widget, properties)
    for name, value in pairs(properties or {}) do
        widget[name] = value
    end
    return widget
end

-- It lies above its parent, if that is a sprite. Without a size, it has its picture's.
function widgets.sprite(parent, name, x, y, width, height, color)
    if not atlas then load_atlas() end
    local sprite = WDGTTools.AddSprite(parent, atlas, name)
    local below = parent:GetComponent(UISprite)
    sprite.name = name
    sprite.depth = below and below.depth + 1 or 0
    if sprite:GetAtlasSprite().hasBorder then sprite.type = UIBasicSprite.Type.Sliced end
    if width then sprite:SetDimensions(width, height) else sprite:MakePixelPerfect() end
    if color then sprite.color = color end
    return widgets.place(sprite, x, y)
end

-- As large as its text; or of that width, which a longer text shrinks to.
function widgets.label(parent, text, size, x, y, properties, width)
    local label = set_all(UILabel.Create(parent, text, size), properties)
    label.depth = LABELS
    if width then
        label.overflowMethod = UILabel.Overflow.ShrinkContent
        label.maxLineCount = 1
        label:SetDimensions(width, size * 1.5)
    end
    return widgets.place(label, x, y)
end

-- The object of a widget, which fingers can then hit.
function widgets.touchable(widget)
    WDGTTools.AddWidgetCollider(widget.object)
    return widget.object
end

function widgets.button(sprite, on_click)
    local object = widgets.touchable(sprite)
    object:AddComponent(TweenScale).enabled = false -- the button plays it when it is pressed
    object:AddComponent(UIButton):BindClickEvent(on_click)
    return object
end

function widgets.gold_button(parent, text, x, y, width, on_click)
    local object = widgets.button(widgets.sprite(parent, "button", x, y, width, 72), on_click)
    return object, widgets.label(object, text, 26, 0, 3, { color = Color.New(0.27, 0.14, 0.04) })
end

function widgets.field(parent, hint, x, y, width)
    local object = widgets.touchable(widgets.sprite(parent, "well", x, y, width, 66))
    local label = widgets.label(object, hint, 26, 18 - width / 2, 0, {
        pivot = UIWidget.Pivot.Left,
        color = Color.New(0.52, 0.5, 0.72),
        supportEncoding = false,
    }, width - 36)
    label.overflowMethod = UILabel.Overflow.ClampContent
    return set_all(object:AddComponent(UIInput), { label = label, caretColor = widgets.GOLD })
end

function widgets.toggle(parent, text, x, y, on, on_change)
    local box = widgets.sprite(parent, "well", x, y, 44, 44).object
    local tick = widgets.sprite(box, "tick", 0, 0)
    local label = widgets.label(box, text, 24, 36, 0, { pivot = UIWidget.Pivot.Left })
    -- A tap on the text counts too.
    set_all(box:AddComponent(Engine.BoxCollider), {
        center = Vector3.New((label.width + 14) / 2, 0, 0),
        size = Vector3.New(label.width + 58, 52, 0),
    })
    return set_all(box:AddComponent(UIToggle), {
        activeSprite = tick,
        startsActive = on,
        onValueChange = on_change,
    })
end

function widgets.slider(parent, x, y, width, value, on_change)
    local track = widgets.sprite(parent, "bar", x, y, width, 16, widgets.NIGHT)
    local fill = widgets.sprite(track.object, "bar", 0, 0, width, 16, widgets.GOLD)
    local knob = widgets.sprite(fill.object, "knob", 0, 0)
    knob.transform:SetParent(track.transform, false)
    track.object:AddComponent(Engine.BoxCollider).size = Vector3.New(width, 48, 0)
    return set_all(track.object:AddComponent(UISlider), {
        backgroundWidget = track,
        foregroundWidget = fill,
        thumb = widgets.touchable(knob).transform,
        value = value,
        ValueChangeEvent = on_change,
    })
end

-- A window onto a column of rows, with a scroll bar at its right. Gives the view and the grid that
-- the rows go into.
function widgets.list(parent, x, y, width, height, row_height)
    local panel = widgets.place(UIPanel.Create(parent), x, y)
    panel.depth = parent:GetComponentInParents(UIPanel).depth + 1
    panel.clipping = UIDrawCall.Clipping.SoftClip
    panel.baseClipRegion = Vector4.New(0, 0, width, height)
    panel.clipSoftness = Vector2.New(0, 10)

    local length = height - 16
    local track = widgets.sprite(parent, "handle", x + width / 2 + 10, y, 10, length, widgets.NIGHT)
    local handle = widgets.sprite(track.object, "handle", 0, 0, 10, length, widgets.PALE)
    track.object:AddComponent(Engine.BoxCollider).size = Vector3.New(28, length, 0)
    local bar = set_all(track.object:AddComponent(UIScrollBar), {
        backgroundWidget = track,
        foregroundWidget = handle,
        fillDirection = UIProgressBar.FillDirection.TopToBottom,
        value = 0,
    })

    local view = set_all(panel.object:AddComponent(UIScrollView), {
        movement = UIScrollView.Movement.Vertical,
        contentPivot = UIWidget.Pivot.Top,
        scrollWheelFactor = 0.75,
        verticalScrollBar = bar,
    })
    -- It lies behind the rows, so that the gaps between them can be grabbed too.
    local grip = widgets.place(WDGTTools.AddWidget(parent), x, y)
    grip:SetDimensions(width, height)
    widgets.touchable(grip):AddComponent(UIDragScrollView).scrollView = view

    return view, set_all(WDGTTools.AddChild(panel.object):AddComponent(UIGrid), {
        arrangement = UIGrid.Arrangement.Vertical,
        cellHeight = row_height,
    })
end

-- An empty object that stays at one of `UIAnchor.Side` of the screen.
function widgets.corner(parent, side)
    local object = WDGTTools.AddChild(parent)
    set_all(object:AddComponent(UIAnchor), { side = side, runOnlyOnce = false })
    return object
end

return widgets
