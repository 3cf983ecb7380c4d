/*
 * Keeps a raw value from 0 to 1 and shows its snapped form on the foreground and thumb.
 * `set_value` redraws and runs `onChange` only when the snapped value changes, while the plain
 * callback hears of every raw change. New widgets only mark the bar dirty, and `update` redraws it
 * later; `ForceUpdate` does so at once. Pointer positions go the other way, through
 * `ScreenToValue`, `LocalToValue` and `value_at`. The two label methods here read `current`, so
 * they work only during a notification.
 */
#include "ui/toolkit/controls/bars/ui_progress_bar.h"

#include "core/text/format.h"
#include "engine/color.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/object/describe.h"
#include "engine/physics/box_collider_2d.h"
#include "engine/physics/collider.h"
#include "ui/toolkit/controls/motion/drag_plane.h"
#include "ui/toolkit/controls/notifications.h"
#include "ui/toolkit/script_members.h"
#include "ui/toolkit/sprites/ui_basic_sprite.h"
#include "ui/toolkit/text/ui_label.h"
#include "ui/toolkit/tools/local_space.h"
#include "ui/toolkit/tools/wdgt_math.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {

float UIProgressBar::value() const {
    // Fewer than two steps leave no gap to divide by. Five steps make four gaps: 0.6 becomes 2.4,
    // rounds to 2 and gives 0.5.
    if (numberOfSteps < 2) return mValue;
    const auto gaps = float(numberOfSteps - 1);
    return std::nearbyint(mValue * gaps) / gaps;
}

void UIProgressBar::set_value(float raw) {
    // NaN equals nothing, itself included, so once stored it would defeat the comparisons below.
    if (std::isnan(raw)) return;
    raw = engine::clamp01(raw);
    const float before = value();
    if (std::exchange(mValue, raw) == raw) return;
    // With five steps, going from 0.5 to 0.55 keeps the snapped value at 0.5: no redraw and no
    // `onChange`, but the callback below still gets 0.55.
    if (value() != before) {
        ForceUpdate();
        if (active() && EventDelegate::IsValid(onChange)) tell_of_change();
    }
    // Called through a copy, since the callback may replace or clear the field while it runs. It
    // is given `mValue` and not `raw`, because an `onChange` handler may have set the value again.
    if (const auto callback = mValueChangeCallBack) callback(mValue);
}

void UIProgressBar::tell_of_change() {
    const AsCurrent telling(current, this);
    EventDelegate::Execute(onChange);
}

void UIProgressBar::tell_of_release() {
    const AsCurrent telling(current, this);
    onDragFinished();
}

UIWidget* UIProgressBar::foregroundWidget() const { return mFG.get(); }
UIWidget* UIProgressBar::backgroundWidget() const { return mBG.get(); }

void UIProgressBar::set_foregroundWidget(UIWidget* widget) {
    // Only marks the bar, so several changes before the next `update` cost one redraw.
    mIsDirty |= std::exchange(mFG, widget).get() != widget;
}

void UIProgressBar::set_backgroundWidget(UIWidget* widget) {
    mIsDirty |= std::exchange(mBG, widget).get() != widget;
}

void UIProgressBar::set_fillDirection(FillDirection direction) {
    if (std::exchange(mFill, direction) != direction) ForceUpdate();
}

bool UIProgressBar::isHorizontal() const {
    return mFill == FillDirection::LeftToRight || mFill == FillDirection::RightToLeft;
}

bool UIProgressBar::isInverted() const {
    return mFill == FillDirection::RightToLeft || mFill == FillDirection::TopToBottom;
}

float UIProgressBar::alpha() const { return mFG ? mFG->alpha() : mBG ? mBG->alpha() : 1; }

void UIProgressBar::set_alpha(float alpha) {
    UIWidget* const knob = thumb ? thumb->object().component<UIWidget>() : nullptr;
    for (UIWidget* widget : {mFG.get(), mBG.get(), knob}) {
        if (!widget) continue;
        widget->set_alpha(alpha);
        // Raising the alpha again switches the collider back on, even if something else had
        // disabled it.
        if (Component* collider = collider_of(widget)) collider->set_enabled(alpha > 0.001f);
    }
}

// Accepts null, so callers can pass a widget or thumb that isn't set.
engine::Component* UIProgressBar::collider_of(const Component* beside) {
    if (!beside) return nullptr;
    Component* const solid = beside->object().component<engine::Collider>();
    return solid ? solid : beside->object().component<engine::BoxCollider2D>();
}

Camera* UIProgressBar::cachedCamera() {
    // Looked up only while none is held; `UISlider::handle` puts the event's camera here.
    if (!mCam) mCam = WDGTTools::FindCameraForLayer(object().layer());
    return mCam.get();
}

// `Upgrade` comes first because it may replace `mValue`, which is clamped next. Drawing comes
// last, so it shows whatever the handlers have set.
void UIProgressBar::start() {
    Upgrade();
    mValue = engine::clamp01(mValue);
    if (mBG) mBG->autoResizeBoxCollider = true;
    OnStart();
    if (!current) tell_of_change();
    ForceUpdate();
}

void UIProgressBar::update() {
    if (mIsDirty) ForceUpdate();
}

void UIProgressBar::OnPan(Vector2 delta) {
    const float along = isHorizontal() ? delta.x : delta.y;
    // Adds to the raw value, so small moves build up. With five steps, three moves of 0.05 from
    // 0.5 reach 0.65 and snap to 0.75; starting from the snapped value they would never leave 0.5.
    if (enabled()) set_value(mValue + (isInverted() ? -along : along));
}

// Casts a ray from the screen point onto the bar's plane. Without a camera or a hit it returns the
// present value.
float UIProgressBar::ScreenToValue(Vector2 screenPos) {
    if (!cachedCamera()) return value();
    const DragPlane plane(transform().position(), transform().rotation());
    const std::optional<Vector3> hit = plane.hit(mCam->screen_ray({screenPos, 0}));
    if (!hit) return value();
    return LocalToValue(transform().vector_to_local(*hit - transform().position()));
}

float UIProgressBar::value_at(Vector2 localPos, float margin) {
    if (!mFG) return value();
    const int axis = isHorizontal() ? 0 : 1;
    const Corners corners = mFG->localCorners();
    const float size = corners[2][axis] - corners[0][axis], span = size * (1 - 2 * margin);
    // A margin of 0.5 leaves no travel; a scroll bar of size 1 has exactly that.
    if (span == 0) return value();
    // The foreground need not stand at the bar's origin.
    const Vector3 point =
        transformed(space_between(&transform(), &mFG->transform()), {localPos, 0});
    // A foreground from -100 to 100 with margin 0.1 has a span of 160, so a point at -40 gives (60
    // - 20) / 160 = 0.25, or 0.75 inverted. Points beyond the ends give results outside 0 to 1,
    // which `set_value` clamps.
    const float share = (point[axis] - corners[0][axis] - size * margin) / span;
    return isInverted() ? 1 - share : share;
}

Vector4 UIProgressBar::region_between(float from, float to) const {
    // Inverting mirrors the range and swaps its ends, so low stays below high: 0 to 0.25 becomes
    // 0.75 to 1.
    const float low = isInverted() ? 1 - to : from, high = isInverted() ? 1 - from : to;
    return isHorizontal() ? Vector4(low, 0, high, 1) : Vector4(0, low, 1, high);
}

void UIProgressBar::ForceUpdate() {
    mIsDirty = false;
    if (mFG) show_foreground();
    place_thumb();
}

void UIProgressBar::show_foreground() {
    using Sprite = UIBasicSprite;
    Sprite* const sprite = engine::as<Sprite>(mFG.get());
    if (!sprite || sprite->type() != Sprite::Type::Filled) {
        mFG->set_drawRegion(region_between(0, value()));
        mFG->set_enabled(value() >= 0.001f);
        return;
    }
    constexpr auto kAcross = Sprite::FillDirection::Horizontal,
                   kUp = Sprite::FillDirection::Vertical;
    // Any other fill direction of the sprite is kept; only its inversion and amount follow the
    // bar.
    if (sprite->fillDirection() == kAcross || sprite->fillDirection() == kUp) {
        sprite->set_fillDirection(isHorizontal() ? kAcross : kUp);
    }
    sprite->set_invert(isInverted());
    sprite->set_fillAmount(value());
}

void UIProgressBar::place_thumb() {
    UIWidget* const track = (mFG ? mFG : mBG).get();
    if (!thumb || !track) return;
    const Corners corners = track->localCorners();
    const Vector4 border = track->border();
    const Vector3 low = corners[0] + Vector3(border.x, border.y, 0);
    const Vector3 high = corners[2] - Vector3(border.z, border.w, 0);
    Vector3 share(0.5f);
    // The other axis stays at 0.5, centred between the borders. From -90 to 90, a value of 0.25
    // puts the thumb at -45, or at 45 when inverted.
    share[isHorizontal() ? 0 : 1] = isInverted() ? 1 - value() : value();
    SetThumbPosition(track->transform(), glm::mix(low, high, share));
}

// Needs `thumb` to be set; both callers check that first.
void UIProgressBar::SetThumbPosition(const Transform& space, Vector3 point) {
    const Transform* const parent = thumb->parent();
    Vector3 place = transformed(space_between(&space, parent), point);
    if (parent) place = {std::nearbyint(place.x), std::nearbyint(place.y), place.z};
    // Skips moves too small to matter. The limit is finer without a parent, where the position
    // isn't rounded to whole units.
    if (glm::distance(place, thumb->local_position()) > (parent ? 0.001f : 0.00001f)) {
        thumb->set_local_position(place);
    }
}

void UILabel::SetCurrentProgress() {
    if (const auto& bar = UIProgressBar::current) set_text(format("{0:F2}", bar->value()));
}

void UILabel::SetCurrentPercent() {
    if (const auto& bar = UIProgressBar::current) {
        set_text(format("{0}%", WDGTMath::RoundToInt(bar->value() * 100)));
    }
}

void UIProgressBar::describe(engine::Describe<UIProgressBar>& c) {
    using B = UIProgressBar;
    c.base<UIWidgetContainer>()
        .enumeration<FillDirection>("FillDirection", {{"LeftToRight", FillDirection::LeftToRight},
                                                      {"RightToLeft", FillDirection::RightToLeft},
                                                      {"BottomToTop", FillDirection::BottomToTop},
                                                      {"TopToBottom", FillDirection::TopToBottom}})
        .stored<&B::mBG>("mBG")
        .stored<&B::mFG>("mFG")
        .stored<&B::mValue>("mValue")
        .stored<&B::mFill>("mFill")
        .property<&B::current>("current")
        .property<&B::cachedTransform>("cachedTransform")
        .property<&B::cachedCamera>("cachedCamera")
        .property<&B::foregroundWidget, &B::set_foregroundWidget>("foregroundWidget")
        .property<&B::backgroundWidget, &B::set_backgroundWidget>("backgroundWidget")
        .property<&B::fillDirection, &B::set_fillDirection>("fillDirection")
        .property<&B::value, &B::set_value>("value")
        .property<&B::alpha, &B::set_alpha>("alpha")
        .property<get_callback<&B::onDragFinished>, set_callback<&B::onDragFinished>>(
            "onDragFinished")
        .property<&B::mValueChangeCallBack>("ValueChangeEvent")
        .function<[](B& bar, std::function<void(float)> callback) {
            // Replaces the callback held so far, so there is one at a time.
            bar.mValueChangeCallBack = std::move(callback);
        }>("OnValueChange", "callback")
        .operation<&B::ForceUpdate>("ForceUpdate")
        .operation<&B::OnPan>("OnPan", "delta")
        .setting<&B::thumb>("thumb")
        .setting<&B::numberOfSteps>("numberOfSteps")
        .setting<&B::onChange>("onChange");
}

}  // namespace client
