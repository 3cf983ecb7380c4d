/*
 * Fades a tooltip window in and out through one registered instance. Setting a text fits the
 * background to it, finds a resting place by the pointer and raises a target, which update then
 * approaches step by step. The fitting has to come before the placing, which measures the
 * background, and apply_fade comes last because it derives the actual position and scale from the
 * resting place. Hiding only lowers the target, so the old text stays while it fades.
 */
#include "ui/toolkit/controls/display/ui_tooltip.h"

#include "engine/finite.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/object/describe.h"
#include "ui/toolkit/controls/camera_view.h"
#include "ui/toolkit/input/ui_camera.h"
#include "ui/toolkit/sprites/ui_sprite.h"
#include "ui/toolkit/text/ui_label.h"
#include "ui/toolkit/tools/local_space.h"
#include "ui/toolkit/tools/real_time.h"
#include "ui/toolkit/tools/wdgt_math.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {
namespace {

constexpr float kSnapDistance = 0.001f;
constexpr float kHiddenScale = 1.5f, kSlide = 0.25f;

Ref<UITooltip> mInstance;

}  // namespace

void UITooltip::Show(std::string_view text) {
    if (mInstance) mInstance->SetText(text);
}

// Follows the target, not the fade: true while the window is still transparent, false as soon as
// it begins to go.
bool UITooltip::isVisible() { return mInstance && mInstance->mTarget == 1; }

void UITooltip::awake() {
    mInstance = this;
    mPos = transform().local_position();
}

void UITooltip::start() { apply_fade(); }

void UITooltip::SetText(std::string_view words) {
    // Without a label, even a text with words hides the window.
    mTarget = text && !words.empty() ? 1 : 0;
    mTooltip = mTarget == 1 ? UICamera::tooltipObject() : nullptr;
    if (mTarget == 0) return;
    text->set_text(words);
    transform().set_local_scale(Vector3(1));
    if (text && background) fit_background();
    go_to_pointer();
    apply_fade();
}

void UITooltip::fit_background() {
    // An anchored background gets its size from its anchors, so the text doesn't set it.
    if (background->isAnchored()) return background->UpdateAnchors();
    const Vector4 border = background->border();
    const Vector2 size = glm::ceil(text->printedSize() * Vector2(text->transform().local_scale()));
    // A text of 100.3 by 20 with a border of 8 on each side gives 117 by 36.
    background->SetDimensions(WDGTMath::RoundToInt(size.x + border.x + border.z),
                              WDGTMath::RoundToInt(size.y + border.y + border.w));

    // The two share their top left corner, but for the border.
    const Vector3 inner_corner = background->localCorners()[1] + Vector3(border.x, -border.w, 0);
    Transform& label = text->transform();
    Transform& frame = background->transform();
    text->set_rawPivot(UIWidget::Pivot::TopLeft);
    // If the frame hangs below the label, moving the label would carry it along, so the frame
    // moves instead.
    if (frame.is_child_of(&label)) {
        frame.set_local_position(Vector3(space_between(&label, frame.parent())[3]) - inner_corner);
    } else {
        label.set_local_position(transformed(space_between(&frame, label.parent()), inner_corner));
    }
}

void UITooltip::go_to_pointer() {
    const Bounds box = WDGTMath::CalculateRelativeWidgetBounds(
        &transform(), background ? &background->transform() : &transform());
    mSize = 2.0f * Vector2(box.extents);
    if (!uiCamera) uiCamera = WDGTTools::FindCameraForLayer(object().layer());
    if (!uiCamera) return;
    const Corners view = view_around(*uiCamera, transform(), transform().parent());
    const Vector2 pointer =
        point_within(view, uiCamera->screen_to_viewport({UICamera::lastEventPosition(), 0}));
    // `low` is the lower left corner. With the pointer at x 100, a width of 120 and a view ending
    // at 200, the box would reach 220 and is shifted back by 20.
    Vector2 low = pointer - Vector2(0, mSize.y);
    low += WDGTMath::ConstrainRect(low, low + mSize, view[0], view[2]);
    mPos = {glm::round(low - Vector2(box.center - box.extents)), mPos.z};
}

void UITooltip::update() {
    // A destroyed object keeps its id but reads as empty, which comparing pointers alone could
    // miss if the camera has none either.
    if (mTooltip.get() != UICamera::tooltipObject() || (mTooltip.id() != 0 && !mTooltip)) Hide();
    if (mCurrent == mTarget) return;
    // Takes a share of what is left: at 0.02 s and speed 10 the fade goes 0, 0.2, 0.36. The clamp
    // prevents overshooting.
    const float share = engine::clamp01(RealTime::deltaTime() * appearSpeed);
    mCurrent = WDGTMath::Lerp(mCurrent, mTarget, share);
    if (std::abs(mCurrent - mTarget) < kSnapDistance) mCurrent = mTarget;
    apply_fade();
}

void UITooltip::apply_fade() {
    for (UIWidget* widget : object().components_in_children<UIWidget>())
        widget->set_alpha(mCurrent);
    const float away = scalingTransitions ? 1 - mCurrent : 0;
    transform().set_local_scale(Vector3(WDGTMath::Lerp(1, kHiddenScale, away)));
    // Always offset from mPos, so the slide doesn't add up.
    transform().set_local_position(mPos + Vector3(-mSize.x, mSize.y, 0) * (kSlide * away));
}

void UITooltip::describe(engine::Describe<UITooltip>& c) {
    c.base<Component>()
        .property<&UITooltip::isVisible>("isVisible")
        .function<[](std::optional<std::string> text) { Show(text.value_or("")); }>("Show", "text")
        .function<&UITooltip::Hide>("Hide")
        .setting<&UITooltip::uiCamera>("uiCamera")
        .setting<&UITooltip::text>("text")
        .setting<&UITooltip::background>("background")
        .setting<&UITooltip::appearSpeed>("appearSpeed")
        .setting<&UITooltip::scalingTransitions>("scalingTransitions");
}

}  // namespace client
