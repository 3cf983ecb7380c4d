/*
 * Turns a press and its release into one owed click for the script, and runs the shrinking,
 * tinting and sounds around it. `press_` goes from `Held` to `Springing` at the release, and back
 * to `None` when the tween has finished and `place_` has no reuse pending; then, or at the next
 * press, `deliver_click` settles `owes_click_`. Long drags, cancelled touches, hiding and a
 * changed place can clear that flag earlier. A script's click may hide, recolour or destroy the
 * button, so the code after it looks at the state again.
 */
#include "ui/toolkit/input/ui_button.h"

#include "engine/object/describe.h"
#include "engine/reset.h"
#include "script/lua_script_mgr.h"
#include "ui/toolkit/bridge/res_common.h"
#include "ui/toolkit/controls/tweens/tween_color.h"
#include "ui/toolkit/controls/tweens/tween_scale.h"
#include "ui/toolkit/input/ui_camera.h"
#include "ui/toolkit/sprites/ui_sprite.h"
#include "ui/toolkit/text/ui_label.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {
namespace {

using engine::LuaFunction;

constexpr float kTintTime = 0.15f, kLongestDrag = 10;

Vector3 to{0.9f, 0.9f, 1};
Color pressColor{1, 1, 1, 1};
bool isPressSetColor = false;

const engine::Reset reset{to, pressColor, isPressSetColor};

template <LuaFunction UIButton::*Field>
void binding(engine::Describe<UIButton>& c, std::string_view bind, std::string_view unbind,
             std::string_view parameter) {
    c.function<[](UIButton& button, LuaFunction function) { button.*Field = function; }>(bind,
                                                                                         parameter)
        .template function<[](UIButton& button) { button.*Field = nullptr; }>(unbind);
}

}  // namespace

UIButton* UIButton::Create(SceneObject* parent) {
    UISprite* const sprite = UISprite::Create("button", parent);
    sprite->set_pivot(UIWidget::Pivot::Center);
    UIButton* const button = sprite->object().add_component<UIButton>();
    button->mSprite = sprite;
    button->mTweenScale = sprite->object().add_component<TweenScale>();
    button->mTweenScale->set_enabled(false);
    button->mTweenScale->duration = TweenScale::kShrinkTime;
    return button;
}

UIButton* UIButton::Create(std::string_view name, SceneObject* parent, std::string atlas,
                           std::string_view spriteName, std::string_view labelText, int width,
                           int height, bool enableScale) {
    if (!parent) return nullptr;
    const auto& pool = ResCommon::instance().getButtonFromPool;
    UIButton* button = pool ? pool() : nullptr;
    if (!button) button = Create(parent);
    button->set_name(name);
    button->set_atlasName(std::move(atlas));
    button->transform().set_parent(&parent->transform());
    button->transform().set_local_scale(Vector3(1));
    button->transform().set_local_position(Vector3(0));
    WDGTTools::MarkParentAsChanged(&button->object());
    if (UISprite* const sprite = button->sprite()) {
        sprite->set_depth(WDGTTools::CalculateNextDepth(parent));
        // One missing side is enough: 160 by 0 starts as 100 by 100 and takes its picture's size
        // later.
        sprite->PerfectAfterLoad = width <= 0 || height <= 0;
        sprite->SetDimensions(sprite->PerfectAfterLoad ? 100 : width,
                              sprite->PerfectAfterLoad ? 100 : height);
    }
    if (!labelText.empty()) button->add_label(labelText, parent);
    button->set_normalSprite(spriteName);
    enableScale ? button->EnableScale() : button->DisableScale();
    return button;
}

void UIButton::add_label(std::string_view text, SceneObject* above) {
    if (!mLabel) mLabel = UILabel::Create(&object());
    mLabel->set_FontName(UILabel::DefaultFontName());  // a pooled one may have an earlier one's
    mLabel->set_text(text);
    mLabel->set_depth(WDGTTools::CalculateNextDepth(above));
}

void UIButton::ClearAllEvent() {
    mClickCallBack = onPress = onRelease = onPlaySound = nullptr;
    onClick.clear();
}

bool UIButton::isEnabled() const { return enabled() && has_enabled_collider(&object()); }

void UIButton::set_isEnabled(bool enabled) {
    if (enabled == isEnabled()) return;
    // In answer to its own finger this is a guard against the next tap.
    const UICamera::Pointer touch = UICamera::currentTouch;
    // Switched off by something else, an owed click is called off; switched off during its own
    // touch, it still comes. Switching the button on again clears the mark.
    called_off_ = !enabled && !(touch && touch->pressed == &object());
    Component* const collider = collider_of(&object());
    (collider ? collider : this)->set_enabled(enabled);
}

void UIButton::EnableScale() {
    if (tweenScale()) mEnableScale = true;
}

void UIButton::DisableScale() {
    if (tweenScale()) mEnableScale = false;
}

void UIButton::SetScaleProportion(float x, float y, float z) { to = {x, y, z}; }

void UIButton::SetPressColor(Color color) {
    pressColor = color;
    isPressSetColor = true;
}

// The fade back to its own colour, while that runs.
TweenColor* UIButton::fading_back() const {
    auto* const fade = object().component<TweenColor>();
    // An empty `unpressed_` equals no colour, so a button that was never tinted gives null here.
    return fade && fade->enabled() && fade->to == unpressed_ ? fade : nullptr;
}

bool UIButton::is_tinted() const { return unpressed_ && (press_ == Press::Held || fading_back()); }

void UIButton::UpdateColor(bool pressed) {
    if (!sprite()) return;
    // A second finger, or one that comes while it still fades back, doesn't find its own colour.
    if (pressed && !is_tinted()) unpressed_ = sprite()->color();
    if (unpressed_) TweenColor::Begin(&object(), kTintTime, pressed ? pressColor : *unpressed_);
}

UISprite* UIButton::sprite() {
    if (!mSprite) mSprite = object().component<UISprite>();
    return mSprite.get();
}

UILabel* UIButton::label() {
    if (!mLabel) mLabel = object().component_in_children<UILabel>();
    if (!mLabel) add_label("", &object());
    return mLabel.get();
}

TweenScale* UIButton::tweenScale() {
    if (!mTweenScale) mTweenScale = object().component<TweenScale>();
    return mTweenScale.get();
}

void UIButton::set_sprite(UISprite* sprite) { mSprite = sprite; }
void UIButton::set_label(UILabel* label) { mLabel = label; }

void UIButton::set_atlasName(std::string name) {
    mAtlasName = std::move(name);
    if (sprite()) sprite()->set_AtlasName(mAtlasName);
}

void UIButton::OnInit() {
    mSprite = object().component<UISprite>();
    if (!mSprite) return;
    mNormalSprite = mSprite->spriteName();
    WDGTTools::AddWidgetCollider(&object());
}

std::string UIButton::normalSprite() {
    OnInit();
    return mNormalSprite;
}

void UIButton::set_normalSprite(std::string_view name) {
    if (sprite()) sprite()->set_spriteName(name);
    OnInit();
    mNormalSprite = name;
    SetSprite(name);
}

void UIButton::SetSprite(std::string_view name) {
    if (!sprite() || name.empty() || sprite()->spriteName() == name) return;
    sprite()->set_spriteName(name);
    if (pixelSnap && sprite()) sprite()->MakePixelPerfect();
}

int UIButton::depth() { return sprite() ? sprite()->depth() : 0; }

void UIButton::set_depth(int depth) {
    if (sprite()) sprite()->set_depth(depth);
    // Uses the field, since `label()` would create a label. The depth is cut to `kMaxDepth` first,
    // so the label gets at most one more than that.
    if (mLabel) mLabel->set_depth(std::min(depth, UIWidget::kMaxDepth) + 1);
}

int UIButton::LogicTag() { return sprite() ? sprite()->LogicTag : 0; }

void UIButton::set_LogicTag(int tag) {
    if (sprite()) sprite()->LogicTag = tag;
}

void UIButton::disable() {
    if (press_ == Press::None) return;
    place_.hide();
    if (TweenScale* const tween = scaling()) tween->rest();
    // The duration is 0, so that the button doesn't show up again half tinted.
    if (unpressed_) TweenColor::Begin(&object(), 0, *unpressed_);
}

void UIButton::enable() {
    if (press_ == Press::None) return;
    // The press survives only if the button was hidden in this same frame, and the finger is still
    // down or its release has already been handled. `show` is asked first in any case, as it also
    // notes a goal that changed meanwhile.
    if (place_.show() && (press_ == Press::Springing || UICamera::IsPressed(&object()))) {
        return;  // `outlast_reuse` goes on
    }
    owes_click_ = false;
    end_press();
}

// Plays a hide and a show in one go, so that a press goes through the same checks as if a script
// had done both within this frame.
void UIButton::OnReuse() {
    if (!active()) return;
    disable();
    enable();
}

// Hears from `place_` in a later frame than the reuse. A button in `Springing` ends its press now;
// a held one goes on until its release.
void UIButton::outlast_reuse(bool same) {
    if (!same) owes_click_ = false;
    if (press_ == Press::Springing) end_press();
}

void UIButton::OnPress(bool pressed) {
    // Asks for the component only, not the collider: a release must still end the press after
    // `isEnabled` has switched the collider off.
    if (enabled()) pressed ? press() : release();
}

void UIButton::press() {
    const bool was_enabled = isEnabled();
    // Must come before `place_.press()`, which forgets a pending reuse. The click still owed by
    // the last press is dropped here if the button now lies elsewhere.
    if (!place_.settle()) owes_click_ = false;
    place_.press();
    // The last press's click goes out before this press sets its own state. If that click hides
    // the button, this press isn't begun.
    deliver_click();
    if (!active()) return;
    if (isPressSetColor) UpdateColor(true);
    press_ = Press::Held;
    owes_click_ = !was_enabled || isEnabled();  // unless that click has switched it off
    called_off_ = false;
    if (TweenScale* const tween = scaling()) {
        tween->shrink(to);
        (onPlaySound ? onPlaySound : onPlayDefaultSound).call();
    }
    if (onPress) onPress.call(&object());
}

void UIButton::release() {
    if (isPressSetColor) UpdateColor(false);
    if (UICamera::currentTouch && UICamera::currentTouch->canceled) owes_click_ = false;
    // Cancelling is dealt with above, since without scaling `fall_due` may deliver the click at
    // once. `onRelease` then runs after the click, while on a button that springs back it runs
    // before it, unless the tween finishes immediately.
    if (scaling()) {
        spring_back();
    } else {
        fall_due();
    }
    if (onRelease) onRelease.call(&object());
}

void UIButton::spring_back() {
    TweenScale* const tween = scaling();
    if (!tween) return;
    // Set before the tween starts, since the callback acts only in this state. A new press sets
    // `Held`, so a late finish of the old tween does nothing; the `Ref` covers a button that is
    // gone by then.
    press_ = Press::Springing;
    // In either direction: a `UIButtonScale` begins the same tween anew.
    tween->onfinishedCallBack = [self = Ref(this)](bool) {
        if (self && self->press_ == Press::Springing) self->fall_due();
    };
    tween->spring_back();
}

void UIButton::fall_due() {
    press_ = Press::Springing;
    // With a reuse pending it stays in `Springing`, and `outlast_reuse` ends the press once the
    // place has been judged.
    if (place_.is_settled()) end_press();
}

void UIButton::end_press() {
    // Cleared before the script runs: if its click hides the button, `disable` finds `None` and
    // returns.
    press_ = Press::None;
    place_.leave();
    deliver_click();
}

void UIButton::deliver_click() {
    // The debt is cleared before anything else, so a call from within the script's click finds
    // none and can't click twice. A call-off counts only while the button is still off; switched
    // on again in time, it clicks.
    if (!std::exchange(owes_click_, false) || (called_off_ && !isEnabled())) return;
    if (!mClickCallBack) return;
    const Ref self(this);
    const bool tinted = sprite() && is_tinted();
    const Color tint = tinted ? sprite()->color() : Color();
    if (tinted) sprite()->set_color(*unpressed_);  // the script may give it another
    if (GlobalOpenReaponseClose && isReaponseClose) {
        LuaScriptMgr::Instance()->CallLuaFunction("OverallOnClickCall", &object());
    }
    // Asked again, since the call above may have unbound it.
    if (mClickCallBack) mClickCallBack.call(&object());
    if (self && tinted && active()) go_on_tinted(tint);
}

void UIButton::go_on_tinted(Color tint) {
    if (!sprite() || !unpressed_) return;
    if (sprite()->color() == *unpressed_) {
        if (is_tinted()) sprite()->set_color(tint);  // unless the script has hidden it for a moment
        return;
    }
    // The script chose a new colour. A running fade would end in the old one, so it stops, and the
    // new one becomes the colour to return to.
    if (TweenColor* const fade = fading_back()) fade->set_enabled(false);
    unpressed_ = sprite()->color();
}

void UIButton::OnClick() {
    // `current` is shared, so a click raised from within one button's list is ignored, also on
    // another button.
    if (current.id() != 0 || !isEnabled()) return;
    current = this;
    EventDelegate::Execute(onClick);
    current = nullptr;
}

void UIButton::OnDrag(Vector2 delta) {
    // Compares squares, which saves a root: (6, 8) gives 100 and keeps the click, (8, 8) gives 128
    // and loses it.
    if (dot(delta, delta) > kLongestDrag * kLongestDrag) owes_click_ = false;
}

void UIWidgetContainer::describe(engine::Describe<UIWidgetContainer>& c) { c.base<Component>(); }

void ExUIButton::describe(engine::Describe<ExUIButton>& c) { c.base<UIButton>(); }

void UIButton::describe(engine::Describe<UIButton>& c) {
    using B = UIButton;
    using Text = std::string_view;
    constexpr Text kOfObject = "callback(object: Engine.SceneObject)";
    c.base<UIWidgetContainer>()
        .stored<&B::pixelSnap>("pixelSnap")
        .stored<&B::isReaponseClose>("isReaponseClose")
        .stored<&B::onClick>("onClick")
        .stored<&B::mLabel>("mLabel")
        .stored<&B::mAtlasName>("mAtlasName")
        .stored<&B::mEnableScale>("mEnableScale")
        .handler<&B::OnPress>("OnPress")
        .handler<&B::OnClick>("OnClick")
        .handler<&B::OnDrag>("OnDrag")
        .handler<&B::OnReuse>("OnReuse")
        .property<&B::current>("current")
        .property<&B::onPlayDefaultSound>("onPlayDefaultSound", "")
        .property<&B::GlobalOpenReaponseClose>("GlobalOpenReaponseClose")
        .property<&B::pixelSnap>("pixelSnap")
        .property<&B::isReaponseClose>("isReaponseClose")
        .property<&B::onClick>("onClick")
        .property<&B::mClickCallBack>("ClickEvent", "object: Engine.SceneObject")
        .property<&B::tweenScale>("tweenScale")
        .property<&B::sprite, &B::set_sprite>("sprite")
        .property<&B::label, &B::set_label>("label")
        .property<&B::atlasName, &B::set_atlasName>("atlasName")
        .property<&B::depth, &B::set_depth>("depth")
        .property<&B::LogicTag, &B::set_LogicTag>("LogicTag")
        .property<&B::isEnabled, &B::set_isEnabled>("isEnabled")
        .property<&B::normalSprite, &B::set_normalSprite>("normalSprite")
        .operation<&B::ClearAllEvent>("ClearAllEvent")
        .operation<&B::EnableScale>("EnableScale")
        .operation<&B::DisableScale>("DisableScale")
        .function<&B::SetPressColor>("SetPressColor", "color")
        .function<&B::SetScaleProportion>("SetScaleProportion", "x, y, z")
        .function<&B::UpdateColor>("UpdateColor", "pressed")
        .function<&B::SetSprite>("SetSprite", "name")
        .function<static_cast<B* (*)(SceneObject*)>(&Create)>("Create", "parent")
        .function<static_cast<B* (*)(Text, SceneObject*, std::string, Text, Text, int, int, bool)>(
            &Create)>("Create",
                      "name, parent, atlas, spriteName, labelText, width, height, enableScale");
    // `BindClickEvent` writes the same field as the property `ClickEvent`, so whichever is set
    // later replaces the other.
    binding<&B::mClickCallBack>(c, "BindClickEvent", "UnBindClickEvent", kOfObject);
    binding<&B::onPress>(c, "BindPressEvent", "UnBindPressEvent", kOfObject);
    binding<&B::onRelease>(c, "BindReleaseEvent", "UnBindReleaseEvent", kOfObject);
    binding<&B::onPlaySound>(c, "BindPlaySoundEvent", "UnBindPlaySoundEvent", "callback()");
}

}  // namespace client
