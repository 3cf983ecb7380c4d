-- Sprites, labels and controls in the game's look. Each is made at a place in its parent, on a
-- screen of 1600 x 900.

local look = require "ui/look"
local say = require("ui/language").say

local widgets = {
    -- For labels that stand on the world, and for players' names there.
    OUTLINED = { effectStyle = UILabel.Effect.Outline, effectColor = look.NIGHT },
    NAME = { effectStyle = UILabel.Effect.Outline, effectColor = look.NIGHT, supportEncoding = false },
}

local LABELS = 10 -- so much above the sprites: then each kind needs only one draw call
local OVERSHOOT = 26 -- the easing `Back_EaseOut` of "core/math/tween.h"

-- The object at a path such as "Frame/Close" below an object or a component, or its component.
function widgets.find(parent, path, class)
    local object = assert(parent.transform:Find(path), path).object
    return class and object:GetComponent(class) or object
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

-- Of the atlas "common". It lies above its parent, if that is a sprite. Without a size, it takes its
-- picture's when the atlas has come.
function widgets.sprite(parent, name, x, y, width, height, color)
    local sprite = UISprite.Create(name, parent, "common", name)
    local below = parent:GetComponent(UISprite)
    sprite.depth = below and below.depth + 1 or 0
    if width then
        sprite.PerfectAfterLoad = false
        sprite.type = UIBasicSprite.Type.Sliced
        sprite:SetDimensions(width, height)
    end
    if color then sprite.color = color end
    return widgets.place(sprite, x, y)
end

local function add_label(parent, text, size, x, y, properties, width)
    local label = set_all(UILabel.Create(parent, text, size), properties)
    label.depth = LABELS
    if width then
        label.overflowMethod = UILabel.Overflow.ShrinkContent
        label.maxLineCount = 1
        label:SetDimensions(width, size * 1.5)
    end
    return widgets.place(label, x, y)
end

-- As large as its text; or of that width, which a longer text shrinks to. A text without markup
-- (`supportEncoding`) is a player's, and stays as it is.
function widgets.label(parent, text, size, x, y, properties, width)
    local is_players = properties and properties.supportEncoding == false
    return add_label(parent, is_players and text or say(text), size, x, y, properties, width)
end

function widgets.title(parent, text, x, y, size)
    return add_label(parent, "[b]" .. say(text), size or look.TITLE, x, y, {
        applyGradient = true,
        gradientTop = Color.New(1, 0.96, 0.8),
        gradientBottom = Color.New(0.95, 0.66, 0.28),
        effectStyle = UILabel.Effect.Shadow,
        effectDistance = Vector2.New(0, 3),
    })
end

function widgets.pop_up(object)
    object.transform.localScale = Vector3.New(0.9, 0.9, 1)
    TweenScale.Begin(object, 0.25, Vector3.one).method = OVERSHOOT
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

-- Gives its object and its label.
function widgets.gold_button(parent, text, x, y, width, on_click)
    local object = widgets.button(widgets.sprite(parent, "button", x, y, width, 72), on_click)
    return object, widgets.label(object, text, look.LARGE, 0, 3, { color = look.INK }, width - 20)
end

-- A gold button turns plain, or gold again.
function widgets.set_gold(button, gold)
    button:GetComponent(UISprite).spriteName = gold and "button" or "plain_button"
    button:GetComponentInChildren(UILabel).color = gold and look.INK or look.WHITE
end

local submits = setmetatable({}, { __mode = "k" }) -- by field, which none of them may hold
local focused -- the field that has the focus

-- `on_submit(field)` hears of the return key.
function widgets.field(parent, hint, x, y, width, on_submit)
    local object = widgets.touchable(widgets.sprite(parent, "well", x, y, width, 66))
    local label = add_label(object, say(hint), look.LARGE, 18 - width / 2, 0, {
        pivot = UIWidget.Pivot.Left,
        color = look.DIM,
        supportEncoding = false,
    }, width - 36)
    label.overflowMethod = UILabel.Overflow.ClampContent
    local field = set_all(object:AddComponent(UIInput), { label = label, caretColor = look.GOLD })
    submits[field] = on_submit
    return field
end

-- What the player has typed. Where that is nothing, the field asks for it, and there is no answer.
function widgets.typed(field)
    local words = field.value:match("^%s*(.-)%s*$")
    if words ~= "" then return words end
    field.isSelected = true
end

-- In every frame. The key that takes the focus away may have done so before this runs.
function widgets.update()
    local typing = focused or UIInput.selection
    focused = UIInput.selection
    local submit = typing and submits[typing]
    if submit and Engine.Input.WentDown(Engine.Input.Key.Return) then submit(typing) end
end

function widgets.toggle(parent, text, x, y, on, on_change)
    local box = widgets.sprite(parent, "well", x, y, 44, 44).object
    local tick = widgets.sprite(box, "tick", 0, 0, 40, 40)
    local label = widgets.label(box, text, look.TEXT, 36, 0, { pivot = UIWidget.Pivot.Left })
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
    local track = widgets.sprite(parent, "bar", x, y, width, 16, look.NIGHT)
    local fill = widgets.sprite(track.object, "bar", 0, 0, width, 16, look.GOLD)
    local knob = widgets.sprite(fill.object, "knob", 0, 0, 48, 48)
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
    local track = widgets.sprite(parent, "handle", x + width / 2 + 10, y, 10, length, look.NIGHT)
    local handle = widgets.sprite(track.object, "handle", 0, 0, 10, length, look.PALE)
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
