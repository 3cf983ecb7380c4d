/*
 * Dresses one toolkit widget as a piece of rich text and turns touches on it into clicks. A show
 * method fills the widget and notes a depth offset, follow_depth adds that offset to the label's
 * depth, and make_clickable comes after the widget has its parent, which is part of the link's
 * identity. The show methods cast without a check, so each needs a record made for its kind. On a
 * scaling link a press runs through animate_press, the spring-back tween and click, while place_
 * may hold the click back or call it off.
 */
#include "ui/framework/richtext/rich_widget.h"

#include "core/text/text.h"
#include "engine/object/describe.h"
#include "engine/physics/box_collider_2d.h"
#include "engine/physics/collider.h"
#include "ui/toolkit/controls/scrolling/ui_drag_scroll_view.h"
#include "ui/toolkit/controls/tweens/tween_color_letters.h"
#include "ui/toolkit/controls/tweens/tween_scale.h"
#include "ui/toolkit/input/ui_camera.h"
#include "ui/toolkit/input/ui_event_listener.h"
#include "ui/toolkit/sprites/ui_ex_frame_a_sprite.h"
#include "ui/toolkit/text/ui_label.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {
namespace {

const Vector3 garbagePosition(-10000, -1000, 0);
const Vector3 kPressedScale(0.9f, 0.9f, 1);

// A node depth of -1 counts as unset and yields the base alone. With base 2, -1 gives 2, 0 gives 2
// as well, and 3 gives 5.
int depth_offset(const UIRichNode& node, int base) {
    return node.depth == -1 ? base : node.depth + base;
}

// Each style that is on wraps the result of the one before, so the codes nest properly: "x" in
// italic and bold becomes "[i]x[/i]", then "[b][i]x[/i][/b]".
std::string with_inline_codes(std::string text, const UIRichText& style) {
    for (const auto& [on, code] :
         {std::pair(style.italic, "i]"), std::pair(style.bold, "b]"),
          std::pair(style.underLine, "u]"), std::pair(style.stroke, "s]")}) {
        if (on) text = std::string("[") + code + text + "[/" + code;
    }
    return text;
}

// Looks the parts up without adding any, so a widget that was never clickable or tweened gains no
// components by being cleared.
template <typename... Parts>
void set_parts_enabled(SceneObject& object, bool on) {
    for (engine::Component* part : {object.component(engine::class_of<Parts>())...}) {
        if (part) part->set_enabled(on);
    }
}

template <typename Part>
Part& enabled_part(SceneObject& object) {
    Part* const part = WDGTTools::AddMissingComponent<Part>(object);
    part->set_enabled(true);
    return *part;
}

void name_sprite(UISprite& sprite, std::string_view atlas, std::string_view name) {
    sprite.PerfectAfterLoad = false;
    sprite.set_AtlasName(std::string(atlas));
    sprite.set_spriteName(name);
    // Sprites are reused, so the tint goes back to plain white in case something has changed it
    // since.
    sprite.set_color({1, 1, 1, 1});
}

// What scripts have hung on it: a text's background is a record too.
void destroy_foreign_children(const Transform& parent) {
    for (Transform* const child : parent.children()) {
        // A background under this text has its own record in the stock, which clears and reuses
        // it, so it has to survive here.
        if (!child->object().component<RichWidget>()) engine::destroy(&child->object());
    }
}

}  // namespace

RichWidget* RichWidget::make(WidgetType type, SceneObject& parent) {
    UIWidget* widget = nullptr;
    if (type == label) {
        widget = UILabel::CreateSilence(&parent, "", 18, "");
    } else if (type == frameSprite) {
        widget = UIExFrameASprite::Create("frameImg", &parent, "");
    } else {
        widget = UISprite::Create(type == bgSprite ? "bg" : "img", &parent, "", "");
    }
    auto* const made = widget->object().add_component<RichWidget>();
    made->widget = widget;
    return made;
}

void RichWidget::move_under(Transform& parent) {
    // Rotation and scale are reset even under the same parent, because a press tween or a script
    // may have left the widget turned or shrunk.
    transform().set_local_rotation(engine::kNoRotation);
    transform().set_local_scale(Vector3(1));
    object().set_layer(parent.object().layer());
    if (transform().parent() == &parent) return;
    transform().set_parent(&parent, false);
    widget->ParentHasChanged();
}

void RichWidget::follow_depth(int labelDepth) { widget->set_depth(labelDepth + depth); }

// ---- Showing ----

void RichWidget::show_text(const UIRichNode& node, RichText text) {
    const UIRichText& style = node.text();
    auto& lb = static_cast<UILabel&>(*widget);
    lb.set_fontSize(style.fontSize);
    lb.forUseDynamicFont = !node.useBitmap;  // as it was measured
    lb.set_useBitmapFont(node.useBitmap);
    // A bitmap font wins, then the dynamic font that the node has, and the default font serves
    // where there is neither.
    lb.set_FontName(node.useBitmap  ? std::string(style.bitmapFontName)
                    : node.has_font ? std::string(style.dynamicFontName)
                                    : UILabel::DefaultFontName());
    lb.SilenceSetText(with_inline_codes(to_utf8(units_of(text)), style));
    lb.set_color(style.color);
    lb.set_effectColor(style.effectColor);
    lb.set_effectStyle(style.effectStyle);
    lb.set_effectDistance({style.offsetX, style.offsetY});
    lb.set_effectOutlineDilate(style.effectSize);
    lb.set_effectUnderlayDilate(style.underlaySize);
    lb.set_applyGradient(style.useGradient);
    lb.set_gradientTop(style.topColor);
    lb.set_gradientBottom(style.bottomColor);

    if (const auto colors = style.tweenColorList; !colors.empty()) {
        TweenColorLetters::BeginColorTween(&object(), style.tweenColorDuration,
                                           style.tweenColorType, {colors.begin(), colors.end()});
    }
    if (style.tweenLetters) {
        TweenLetters::BeginTween(&object(), style.tweenLettersDuration, style.tweenLettersType,
                                 style.tweenLettersSl, style.letters)
            ->delay = style.tweenLettersDelay;
    }
    // Text starts at 2, images at 1, and a background lies 2 below its text. Under a label at
    // depth 10, a text node of depth 3 is drawn at 15 and its background at 13.
    depth = depth_offset(node, 2);
    // Comes after font, text and effects, because the layout reads the widget's width and height
    // as soon as this method has returned.
    lb.MakePixelPerfect();
}

void RichWidget::show_image(const UIRichNode& node, std::string_view atlas) {
    const UIRichImage& style = node.image();
    auto& sp = static_cast<UISprite&>(*widget);
    name_sprite(sp, atlas, style.first_sprite);
    if (auto* const fsp = engine::as<UIExFrameASprite>(&sp)) {
        // The frames replace the single name that name_sprite has just set. AddSprite appends, so
        // this relies on ClearRichWidget having emptied the list since the last use.
        fsp->set_spriteName("");
        for (std::string& frame : style.spriteList()) fsp->AddSprite(std::move(frame));
        fsp->mIntervalSec = style.interval;
        fsp->ResetToBegin();
    }
    sp.set_type(style.fillType);
    sp.set_width(node.width);
    sp.set_height(node.height);
    sp.ignoreBatch = style.ignoreBatch;
    sp.set_Gray(style.isgray);
    depth = depth_offset(node, 1);
}

void RichWidget::when_picture_comes(voidDelegate told) {
    static_cast<UISprite&>(*widget).ResLoadCallback = std::move(told);
}

void RichWidget::show_background(const RichWidget& text, const UIRichText& style,
                                 std::string_view atlas) {
    auto& sp = static_cast<UISprite&>(*widget);
    name_sprite(sp, atlas, style.bgSprite);
    sp.set_type(UISprite::Type::Sliced);
    // Each side falls back to the text's own size by itself: bgWidth 0 and bgHeight 30 behind a
    // text of 120 by 24 give 120 by 30.
    sp.set_width(style.bgWidth > 0 ? style.bgWidth : text.widget->width());
    sp.set_height(style.bgHeight > 0 ? style.bgHeight : text.widget->height());
    transform().set_local_position(Vector3(0));
    depth = text.depth - 2;
}

void RichWidget::ClearRichWidget() {
    // The click goes first, so nothing that follows can still set it off. has_been_clicked_ stays
    // as it is, since the stock reads it after this to decide whether the widget may be reused.
    click_ = nullptr;
    end_press();
    destroy_foreign_children(transform());
    transform().set_local_position(garbagePosition);
    if (auto* const listener = object().component<UIEventListener>()) listener->Clear();
    // The same tween component serves the next piece, so a callback from this piece's spring-back
    // must not stay on it.
    if (auto* const tween = object().component<TweenScale>()) tween->onfinishedCallBack = nullptr;
    set_parts_enabled<UIEventListener, UIDragScrollView, engine::Collider, engine::BoxCollider2D,
                      TweenColorLetters, TweenLetters, TweenScale>(object(), false);
    if (auto* const lb = engine::as<UILabel>(widget.get())) {
        lb->set_text("");
        lb->set_applyGradient(false);
    } else if (auto* const sp = engine::as<UISprite>(widget.get())) {
        if (auto* const fsp = engine::as<UIExFrameASprite>(sp)) fsp->Clear();
        sp->ResLoadCallback = nullptr;
        sp->set_AtlasName("");
    }
}

// ---- Clicks ----

void RichWidget::make_clickable(const UIRichStyle& style, Click told) {
    // The mark is set before the callback runs, because from then on scripts hold the object. The
    // callback still runs if the widget is gone by then.
    Click click = [self = Ref(this), told = std::move(told)](SceneObject* clicked) {
        if (self) self->has_been_clicked_ = true;
        told(clicked);
    };
    WDGTTools::AddWidgetCollider(&object());
    // The colliders may be left from an earlier use, and ClearRichWidget has switched those off.
    set_parts_enabled<engine::Collider, engine::BoxCollider2D>(object(), true);
    if (style.canScroll) enabled_part<UIDragScrollView>(object());
    auto& listener = enabled_part<UIEventListener>(object());
    link_ = {transform().parent(), style.eventID, std::string(style.param)};
    if (!style.scale) {
        // Without scaling the listener clicks directly. click_ stays null, so hiding and showing
        // have no press to look after in enable.
        listener.onClick = [self = Ref(this), click = std::move(click)](SceneObject* clicked) {
            if (self && !self->is_another_link()) click(clicked);
        };
        return;
    }
    auto& tween = enabled_part<TweenScale>(object());
    // The tween rests at its start until a press sets it going.
    tween.set_enabled(false);
    tween.set_tweenFactor(0);
    click_ = std::move(click);
    end_press();
    listener.onPress = [self = Ref(this)](SceneObject*, bool down) {
        if (self) self->animate_press(down);
    };
    listener.onDragStart = [self = Ref(this)](SceneObject*) {
        // A drag takes the press back: the release that follows finds pressed_ false and springs
        // back without a click.
        if (self) self->pressed_ = false;
    };
}

void RichWidget::OnPress(bool down) {
    // Remembers what the finger went down on. If a layout then turns the widget from event 1 into
    // event 2 while it is held, link_ differs from pressed_link_ and the click is withheld.
    if (down) pressed_link_ = link_;
}

bool RichWidget::is_another_link() const {
    return UICamera::IsPressed(&object()) && link_ != pressed_link_;
}

void RichWidget::animate_press(bool down) {
    auto& tween = enabled_part<TweenScale>(object());
    const bool canceled = UICamera::currentTouch && UICamera::currentTouch->canceled;
    // The exchange runs first whatever the other conditions are, so pressed_ follows the finger
    // even when the touch was canceled. A click needs an earlier press, a release, and no
    // cancellation.
    const bool clicked = std::exchange(pressed_, down) && !down && !canceled;
    is_due_ = false;
    if (down) {
        place_.press();
        return tween.shrink(kPressedScale);
    }
    tween.spring_back();
    tween.onfinishedCallBack = nullptr;
    if (!clicked) return place_.leave();
    // Only the end of the backward run counts. If the place isn't settled by then, is_due_ keeps
    // the click waiting for outlast_reuse.
    tween.onfinishedCallBack = [self = Ref(this)](bool forward) {
        if (forward || !self) return;
        self->is_due_ = true;
        if (self->place_.is_settled()) self->click();
    };
}

void RichWidget::click() {
    end_press();
    // The function is moved out before the call, so it runs once, and the handler may clear this
    // widget or make it clickable anew without its new click being lost.
    if (click_) std::exchange(click_, nullptr)(&object());
}

void RichWidget::end_press() {
    pressed_ = is_due_ = false;
    place_.leave();
}

void RichWidget::disable() { place_.hide(); }

void RichWidget::enable() {
    if (!click_) return;
    // A press survives hiding only if place_ accepts the return and the finger is still down on
    // the object.
    if (!place_.show() || (pressed_ && !UICamera::IsPressed(&object()))) call_off();
}

void RichWidget::OnReuse() {
    if (!active()) return;
    // A reuse is treated as hiding and showing again at once, so the same rules decide whether the
    // press lives on.
    disable();
    enable();
}

// Called by place_ with its verdict. In the same place a click that was already due is made up for
// now; elsewhere the press ends without one.
void RichWidget::outlast_reuse(bool same) {
    if (!same) {
        call_off();
    } else if (is_due_) {
        click();
    }
}

// Ends the press and puts the scale to rest, but keeps click_, so the next press can still click.
void RichWidget::call_off() {
    end_press();
    if (auto* const tween = object().component<TweenScale>()) tween->rest();
}

void RichWidget::describe(engine::Describe<RichWidget>& c) {
    using W = RichWidget;
    c.base<Component>().handler<&W::OnPress>("OnPress").handler<&W::OnReuse>("OnReuse");
}

}  // namespace client
