#include "ui/toolkit/draw_call_list.h"

#include "ui/toolkit/ui_panel.h"
#include "ui/toolkit/ui_widget.h"

namespace client {
namespace {

bool is_label(const UIWidget& widget) { return widget.widgetType() == UIWidget::WidgetType::Label; }

bool drawn_alike(UIWidget& widget, const UIDrawCall& drawCall) {
    return widget.material() == drawCall.baseMaterial() &&
           widget.mainTexture() == drawCall.mainTexture() && widget.shader() == drawCall.shader();
}

bool drawn_alike(const UIDrawCall& a, const UIDrawCall& b) {
    return a.baseMaterial() == b.baseMaterial() && a.mainTexture() == b.mainTexture() &&
           a.shader() == b.shader();
}

}  // namespace

bool DrawCallList::fits(UIWidget& widget, const UIDrawCall& drawCall) {
    if (drawCall.distance_field_ && is_label(widget)) return widget.shader() == drawCall.shader();
    return drawn_alike(widget, drawCall);
}

bool DrawCallList::merge(UIWidget& neighbour, UIWidget& widget) {
    UIDrawCall* const drawCall = neighbour.mDrawCall;
    const bool by_font = drawCall->distance_field_ && is_label(neighbour) && is_label(widget);
    if (by_font ? !neighbour.CanMergeFontDc(widget) : !drawn_alike(widget, *drawCall)) return false;
    widget.set_drawCall(drawCall, by_font ? neighbour.material() : nullptr);
    return true;
}

UIDrawCall* DrawCallList::create(UIWidget& widget) {
    return UIDrawCall::Create(panel_, widget.material(), widget.mainTexture(), widget.shader());
}

void DrawCallList::rebuild(ChangingList<UIWidget>& widgets) {
    const std::vector<UIDrawCall*> old = std::exchange(draw_calls_, {});
    for (UIDrawCall* drawCall : old) drawCall->taken_back_ = false;

    UIWidget* first = nullptr;  // of the run
    widgets.walk([&](UIWidget& widget) {
        if (!widget.drawn() || !(widget.material() || widget.mainTexture() || widget.shader())) {
            return widget.set_drawCall(nullptr);
        }
        UIDrawCall* own = widget.mDrawCall;
        if (UIDrawCall* const run = first ? first->mDrawCall : nullptr) {
            const bool by_font =
                own && run->distance_field_ && is_label(*first) && is_label(widget);
            if (by_font ? first->CanMergeFontDc(widget) : drawn_alike(widget, *run)) {
                return widget.set_drawCall(run);
            }
        }
        if (!own || own->taken_back_ || !fits(widget, *own)) own = create(widget);
        own->taken_back_ = own->isDirty = own->widgets_joined_ = true;
        draw_calls_.push_back(own);
        widget.set_drawCall(own);
        first = &widget;
    });
    for (UIDrawCall* drawCall : old) {
        if (!drawCall->taken_back_) UIDrawCall::Destroy(drawCall);
    }
}

void DrawCallList::place(ChangingList<UIWidget>& widgets) {
    std::vector<UIWidget*> shown;
    widgets.walk([&](UIWidget& widget) {
        if (widget.drawn()) return shown.push_back(&widget);
        widget.set_drawCall(nullptr);
    });

    UIWidget* previous = nullptr;
    auto following = shown.begin();
    for (auto at = shown.begin(); at != shown.end(); ++at) {
        UIWidget& widget = **at;
        if (!widget.mDrawCall && (widget.material() || widget.mainTexture())) {
            following = std::find_if(std::max(following, at), shown.end(),
                                     [](const UIWidget* other) { return other->mDrawCall; });
            UIWidget* const next = following == shown.end() ? nullptr : *following;
            UIDrawCall* const before = previous ? previous->mDrawCall : nullptr;
            // Others may still wait between it and the next; they split that run if they must.
            if (!(previous && merge(*previous, widget)) && !(next && merge(*next, widget))) {
                if (next && next->mDrawCall == before) split(*before, *next);
                widget.set_drawCall(create(widget));
                insert_after(before, widget.mDrawCall);
            }
        }
        if (widget.mDrawCall) previous = &widget;
    }
}

void DrawCallList::split(UIDrawCall& drawCall, UIWidget& from) {
    UIDrawCall* const rest = UIDrawCall::Create(panel_, drawCall.baseMaterial(),
                                                drawCall.mainTexture(), drawCall.shader());
    drawCall.widgets.walk([&](UIWidget& widget) {
        if (widget.place_in_panel_ >= from.place_in_panel_) widget.set_drawCall(rest);
    });
    insert_after(&drawCall, rest);
}

void DrawCallList::insert_after(const UIDrawCall* before, UIDrawCall* drawCall) {
    const auto found = std::find(draw_calls_.rbegin(), draw_calls_.rend(), before);
    draw_calls_.insert(found.base(), drawCall);
}

void DrawCallList::release(UIWidget& widget) {
    UIDrawCall* const own = widget.mDrawCall;
    if (!own) return;
    widget.set_drawCall(nullptr);
    if (!own->widgets.empty()) return;

    const auto at = std::size_t(std::ranges::find(draw_calls_, own) - draw_calls_.begin());
    UIDrawCall::Destroy(own);
    if (at == 0 || at >= draw_calls_.size()) return;
    UIDrawCall* const previous = draw_calls_[at - 1];
    UIDrawCall* const next = draw_calls_[at];
    if (!drawn_alike(*previous, *next)) return;
    next->widgets.walk([&](UIWidget& other) { other.set_drawCall(previous); });
    UIDrawCall::Destroy(next);
}

void DrawCallList::forget(UIDrawCall* drawCall) {
    const auto found = std::find(draw_calls_.rbegin(), draw_calls_.rend(), drawCall);
    if (found != draw_calls_.rend()) draw_calls_.erase(std::next(found).base());
}

void DrawCallList::clear() {
    while (!draw_calls_.empty()) UIDrawCall::Destroy(draw_calls_.back());
}

}  // namespace client
