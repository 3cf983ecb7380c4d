/*
 * Builds, animates and removes the widgets of an open popup list. Opening goes over the items
 * twice: first it makes the labels and measures them, then, once the largest has settled the row
 * size, it places them with their colliders and listeners. The positions kept for the rows are
 * what the highlight later moves between, whether by hovering or by stepping. Unfolding is a
 * separate step that has to follow opening, since it takes the place where opening left the object
 * as its goal.
 */
#include "ui/toolkit/controls/selection/drop_down.h"

#include "engine/graphics/fonts/font.h"
#include "engine/object/describe.h"
#include "engine/physics/collider.h"
#include "ui/toolkit/controls/selection/ui_popup_list.h"
#include "ui/toolkit/controls/tweens/tween_alpha.h"
#include "ui/toolkit/controls/tweens/tween_position.h"
#include "ui/toolkit/controls/tweens/tween_scale.h"
#include "ui/toolkit/input/ui_event_listener.h"
#include "ui/toolkit/sprites/ui_atlas.h"
#include "ui/toolkit/sprites/ui_sprite.h"
#include "ui/toolkit/text/ui_font.h"
#include "ui/toolkit/text/ui_label.h"
#include "ui/toolkit/tools/wdgt_math.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_panel.h"

namespace client {
namespace {

using Pivot = UIWidget::Pivot;

constexpr float kHighlightTime = 0.1f;
// Depths above the list's base, back to front; kLayers is their number.
enum Layer { kBackground, kHighlight, kRows, kLayers };

// By the middle of its left side.
void lay(UIWidget& widget, Vector2 at, Vector2 size) {
    widget.set_rawPivot(Pivot::Left);
    widget.SetDimensions(WDGTMath::RoundToInt(size.x), WDGTMath::RoundToInt(size.y));
    widget.transform().set_local_position({at, 0});
}

UISprite& add_sprite(SceneObject& parent, const UIPopupList& list, const std::string& name,
                     Color color, int depth) {
    UISprite& sprite = *WDGTTools::AddSprite(&parent, list.atlas.get(), name);
    if (sprite.border() != Vector4(0)) sprite.set_type(UISprite::Type::Sliced);
    sprite.set_color(color);
    sprite.set_depth(depth);
    return sprite;
}

UILabel& add_label(SceneObject& parent, const UIPopupList& list, const std::string& item,
                   int depth) {
    UILabel& label = *WDGTTools::AddChild<UILabel>(&parent);
    label.set_name(item);
    // A bitmap font wins when both kinds are set.
    if (list.bitmapFont) {
        label.set_bitmapFont(list.bitmapFont.get());
    } else {
        label.set_trueTypeFont(list.trueTypeFont.get());
    }
    label.set_overflowMethod(UILabel::Overflow::ResizeFreely);
    label.set_fontSize(list.fontSize);
    label.set_fontStyle(list.fontStyle);
    label.set_color(list.textColor);
    label.set_depth(depth);
    label.set_text(list.caption(item));
    return label;
}

// Rounds up to even whole numbers, so that half a size is whole too and centred widgets stay on
// whole units: 33 becomes 34.
Vector2 even(Vector2 size) { return 2.0f * glm::ceil(size / 2.0f); }

}  // namespace

DropDown* DropDown::open(UIPopupList& list, UIPanel& panel, bool above,
                         const std::function<void(std::string item)>& on_press) {
    const Bounds control =
        WDGTMath::CalculateRelativeWidgetBounds(&panel.transform(), &list.transform());
    // Leaves room for the layers: at the cap, kRows comes out at exactly kMaxDepth.
    const int depth =
        std::min(WDGTTools::CalculateNextDepth(&panel.object()), UIWidget::kMaxDepth + 1 - kLayers);

    SceneObject& top = WDGTTools::AddChild<UIWidget>(&panel.object())->object();
    top.set_name("Drop-down List");
    top.component<UIWidget>()->SetDimensions(2, 2);
    DropDown* const self = top.add_component<DropDown>();
    // The middle of the control's left side, from where unfold slides the list to the edge it is
    // set against.
    self->folded_at_ = WDGTTools::Round(control.center - Vector3(control.extents.x, 0, 0));
    top.transform().set_local_position(WDGTTools::Round(
        control.center + Vector3(-control.extents.x, (above ? 1 : -1) * control.extents.y, 0)));

    UISprite& background =
        add_sprite(top, list, list.backgroundSprite, list.backgroundColor, depth + kBackground);
    const Vector4 border = background.border();
    std::vector<UILabel*> labels;
    Vector2 row(2 * control.extents.x - border.x - border.z, 0);
    // Goes over a copy, so a change to the list's items while labels are being made can't upset
    // the loop.
    for (const std::string& item : std::vector(list.items)) {
        labels.push_back(&add_label(top, list, item, depth + kRows));
        self->rows_.push_back({item, 0});
        // Starting from the control's inner width, a row grows to the largest text. Padding counts
        // twice across but once down: a text of 80 by 20 with a padding of 4 by 4 needs 88 by 24.
        row = glm::max(row, labels.back()->printedSize() + list.padding * Vector2(2, 1));
    }
    row = even(row);
    const Vector2 size =
        even({row.x + border.x + border.z, row.y * float(labels.size()) + border.y + border.w});
    // The object's origin lies on the control's edge, so a list above spans 0 to size.y, and one
    // below 0 to -size.y.
    const float upper_edge = above ? size.y : 0;
    lay(background, {0, upper_edge - size.y / 2}, size);
    WDGTTools::AddWidgetCollider(&background.object());

    // The label keeps the size of its text; what is pressed is the whole row.
    const auto [pivot, share] =
        list.alignment == TextAlignment::Center  ? std::pair(Pivot::Center, 0.5f)
        : list.alignment == TextAlignment::Right ? std::pair(Pivot::Right, 1.0f)
                                                 : std::pair(Pivot::Left, 0.0f);
    const float x = std::round(WDGTMath::Lerp(list.padding.x, row.x - list.padding.x, share));
    for (std::size_t i = 0; i < labels.size(); ++i) {
        UILabel& label = *labels[i];
        // For a list below with a top border of 4 and rows of 24, the first two middles are at -16
        // and -40.
        self->rows_[i].y = upper_edge - border.w - row.y * (float(i) + 0.5f);
        label.set_rawPivot(pivot);
        label.transform().set_local_position({border.x + x, self->rows_[i].y, 0});
        auto* const box = label.object().add_component<engine::BoxCollider>();
        box->set_trigger(true);
        // Undoes the label's own offset, so the box spans the row whatever the alignment: in a row
        // of 100 with a padding of 4, x is 4 on the left and the box centre 46, while a centred
        // label needs 0.
        box->set_center({row.x / 2 - x, 0, 0});
        box->set_size({row, 0});

        UIEventListener* const listener = UIEventListener::Get(&label.object());
        listener->onHover = [self = Ref(self), i](SceneObject*, bool over) {
            if (over && self) self->highlight(i, false);
        };
        // Holds its own copies of the item and the handler, so the press doesn't depend on this
        // component's rows.
        listener->onPress = [on_press, item = self->rows_[i].item](SceneObject*, bool down) {
            if (down) on_press(item);
        };
    }

    self->highlight_ =
        &add_sprite(top, list, list.highlightSprite, list.highlightColor, depth + kHighlight);
    lay(*self->highlight_, {border.x, 0}, row);
    const auto selected = std::ranges::find(self->rows_, list.value(), &Row::item);
    // A value that isn't among the rows puts the highlight on the first one.
    self->highlight(selected == self->rows_.end() ? 0 : std::size_t(selected - self->rows_.begin()),
                    true);
    return self;
}

void DropDown::unfold() {
    const Vector3 unfolded_at = transform().local_position();
    transform().set_local_position(folded_at_);
    // Starts at one share of the rows plus one: three rows begin at a quarter of their height.
    transform().set_local_scale({1, 1 / float(rows_.size() + 1), 1});
    object().component<UIWidget>()->set_alpha(0);
    TweenPosition::Begin(&object(), kAnimationTime, unfolded_at);
    TweenScale::Begin(&object(), kAnimationTime, Vector3(1));
    TweenAlpha::Begin(&object(), kAnimationTime, 1);
}

void DropDown::close(bool animated) {
    // Switched off first, so that a list that is fading out can't be pressed any more.
    for (auto* collider : object().components_in_children<engine::Collider>()) {
        collider->set_enabled(false);
    }
    if (!animated || !object().active()) return engine::destroy(&object());
    TweenAlpha::Begin(&object(), kAnimationTime, 0)->onfinishedDelegate = [top = Ref(&object())] {
        engine::destroy(top.get());
    };
}

std::optional<std::string> DropDown::highlighted() const {
    return highlighted_ < rows_.size() ? std::optional(rows_[highlighted_].item) : std::nullopt;
}

// A step of -1 wraps round as an unsigned number: from row 2 it gives 1, but from row 0 a huge
// index, which highlight ignores. So stepping stops at both ends.
void DropDown::step(int rows) { highlight(highlighted_ + std::size_t(rows), false); }

void DropDown::highlight(std::size_t row, bool instant) {
    if (row >= rows_.size() || !highlight_) return;
    // Takes effect at once, while the sprite may still be sliding; a click during the slide picks
    // the new row.
    highlighted_ = row;
    const Vector3 to(highlight_->transform().local_position().x, rows_[row].y, 0);
    TweenPosition::Begin(&highlight_->object(), instant ? 0 : kHighlightTime, to);
}

void DropDown::describe(engine::Describe<DropDown>& c) { c.base<Component>(); }

}  // namespace client
