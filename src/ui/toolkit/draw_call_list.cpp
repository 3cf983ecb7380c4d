/*
 * Groups a panel's widgets into draw calls and keeps the grouping as widgets change. A seated
 * widget's new quads go straight to its draw call; otherwise take_quads notes that one waits, and
 * place later seats it, while rebuild regroups them all. Moves go through assign, which marks the
 * draw calls dirty for fill and queues what tell_widgets runs. Destroying a draw call has to lead
 * to forget, which takes it off draw_calls_: release, fill and clear count on that.
 */
#include "ui/toolkit/draw_call_list.h"

#include "engine/graphics/shading/material.h"
#include "engine/reset.h"
#include "ui/toolkit/ui_panel.h"
#include "ui/toolkit/ui_widget.h"

namespace client {
namespace {

struct Placed {
    Ref<UIWidget> widget;
    PanelEntry* entry;
    Ref<Material> to_adopt;
};
// Shared by the lists of all panels, since assign and tell_widgets are static. There are two
// because a callback can lead to assign, which would otherwise append to the vector being walked.
std::vector<Placed> placed, telling;
const engine::Reset reset{placed, telling};

bool drawn_alike(UIWidget& widget, const UIDrawCall& drawCall) {
    return widget.material() == drawCall.baseMaterial() &&
           widget.mainTexture() == drawCall.mainTexture() && widget.shader() == drawCall.shader();
}

bool drawn_alike(const UIDrawCall& a, const UIDrawCall& b) {
    return a.baseMaterial() == b.baseMaterial() && a.mainTexture() == b.mainTexture() &&
           a.shader() == b.shader();
}

bool is_label(const UIWidget& widget) { return widget.widgetType() == UIWidget::WidgetType::Label; }

// Whether it still is drawn as its draw call draws.
bool fits(UIWidget& widget, const UIDrawCall& drawCall) {
    // A label may differ from a distance-field draw call in material or texture, as merge can seat
    // it there by font; the shader has to match either way.
    return drawn_alike(widget, drawCall) || (widget.shader() == drawCall.shader() &&
                                             is_label(widget) && drawCall.draws_distance_fields());
}

}  // namespace

void DrawCallList::assign(PanelEntry& entry, UIDrawCall* drawCall, Material* toAdopt) {
    UIDrawCall* const before = std::exchange(entry.draw_call, drawCall);
    if (drawCall == before) return;
    if (before) {
        before->widgets.remove(&entry);
        before->isDirty = true;
    }
    if (drawCall) {
        drawCall->widgets.add(&entry);
        drawCall->isDirty = true;
    }
    UIWidget& widget = entry.widget();
    if (widget.onDrawCallChanged || toAdopt) placed.push_back({&widget, &entry, toAdopt});
}

void DrawCallList::tell_widgets() {
    telling.swap(placed);  // what a callback changes is told the next time
    for (const auto& [widget, entry, to_adopt] : telling) {
        if (!widget) continue;
        entry->being_told = true;
        // Nothing is adopted if the widget has lost its draw call since it was queued.
        if (to_adopt && entry->draw_call && widget->material() != to_adopt.get()) {
            widget->set_material(nullptr);
            widget->set_material(to_adopt.get());
        }
        if (const auto callback = widget->onDrawCallChanged) callback(entry->draw_call);
        entry->being_told = false;
    }
    telling.clear();
}

void DrawCallList::take_quads(PanelEntry& entry) {
    if (!entry.widget().drawn()) return assign(entry, nullptr);
    // Uses release, not assign, so that an emptied draw call goes and its neighbours can join; the
    // widget then waits for place.
    if (entry.draw_call && !fits(entry.widget(), *entry.draw_call)) release(entry);
    if (entry.draw_call) {
        entry.draw_call->take_anew(entry);
    } else {
        some_wait_ = true;
    }
}

bool DrawCallList::merge(PanelEntry& neighbour, PanelEntry& entry) {
    UIDrawCall* const drawCall = neighbour.draw_call;
    UIWidget& beside = neighbour.widget();
    // Labels beside a distance-field draw call are judged by font, not by exact likeness, and the
    // newcomer later adopts the neighbour's material. The neighbour must have a draw call.
    const bool by_font =
        is_label(beside) && is_label(entry.widget()) && drawCall->draws_distance_fields();
    if (by_font ? !beside.CanMergeFontDc(entry.widget())
                : !drawn_alike(entry.widget(), *drawCall)) {
        return false;
    }
    assign(entry, drawCall, by_font ? beside.material() : nullptr);
    return true;
}

UIDrawCall* DrawCallList::create(UIWidget& widget) {
    return UIDrawCall::Create(panel_, widget.material(), widget.mainTexture(), widget.shader());
}

void DrawCallList::rebuild(Widgets& widgets) {
    some_wait_ = false;
    std::vector<UIDrawCall*> old = std::exchange(draw_calls_, {});
    PanelEntry* first = nullptr;  // of the run
    widgets.walk([&](PanelEntry& entry) {
        UIWidget& widget = entry.widget();
        if (!widget.drawn() || !(widget.material() || widget.mainTexture() || widget.shader())) {
            return assign(entry, nullptr);
        }
        // Draw calls are reused first come, first served. If unlike widgets sit in X, Y, X, the
        // first run takes X back and the second Y; the third finds X gone from old and gets a new
        // one.
        UIDrawCall* own = entry.draw_call;
        if (UIDrawCall* const run = first ? first->draw_call : nullptr) {
            const bool by_font = own && is_label(first->widget()) && is_label(widget) &&
                                 run->draws_distance_fields();
            if (by_font ? first->widget().CanMergeFontDc(widget) : drawn_alike(widget, *run)) {
                return assign(entry, run);
            }
        }
        // An earlier run may have taken its own back.
        if (!own || !fits(widget, *own) || std::erase(old, own) == 0) own = create(widget);
        own->isDirty = true;
        draw_calls_.push_back(own);
        assign(entry, own);
        first = &entry;
    });
    for (UIDrawCall* drawCall : old) UIDrawCall::Destroy(drawCall);
}

void DrawCallList::place(Widgets& widgets) {
    if (!std::exchange(some_wait_, false)) return;
    std::vector<PanelEntry*> shown;
    widgets.walk([&](PanelEntry& entry) {
        if (entry.widget().drawn()) return shown.push_back(&entry);
        assign(entry, nullptr);
    });

    PanelEntry* previous = nullptr;
    auto following = shown.begin();
    for (auto at = shown.begin(); at != shown.end(); ++at) {
        PanelEntry& entry = **at;
        if (!entry.draw_call && (entry.widget().material() || entry.widget().mainTexture())) {
            // Starting from the later of the two saves searching the same stretch again for each
            // widget that waits.
            following = std::find_if(std::max(following, at), shown.end(),
                                     [](const PanelEntry* other) { return other->draw_call; });
            PanelEntry* const next = following == shown.end() ? nullptr : *following;
            UIDrawCall* const before = previous ? previous->draw_call : nullptr;
            // Others may still wait between it and the next; they split that run if they must.
            if (!(previous && merge(*previous, entry)) && !(next && merge(*next, entry))) {
                // If X holds widgets 1 and 3 and 2 fits neither, split moves 3 to R, giving X, R,
                // and the insertion after X gives X, N, R. In the other order R would land before
                // N.
                if (next && next->draw_call == before) split(*before, *next);
                assign(entry, create(entry.widget()));
                insert_after(before, entry.draw_call);
            }
        }
        if (entry.draw_call) previous = &entry;
    }
}

void DrawCallList::split(UIDrawCall& drawCall, const PanelEntry& from) {
    UIDrawCall* const rest = UIDrawCall::Create(panel_, drawCall.baseMaterial(),
                                                drawCall.mainTexture(), drawCall.shader());
    drawCall.widgets.walk([&](PanelEntry& entry) {
        if (entry.place >= from.place) assign(entry, rest);
    });
    insert_after(&drawCall, rest);
}

void DrawCallList::insert_after(const UIDrawCall* before, UIDrawCall* drawCall) {
    // The base of a reverse iterator is the position behind its element. A null before isn't
    // found, and the base of rend is the front of the list.
    const auto found = std::find(draw_calls_.rbegin(), draw_calls_.rend(), before);
    draw_calls_.insert(found.base(), drawCall);
}

void DrawCallList::release(PanelEntry& entry) {
    UIDrawCall* const own = entry.draw_call;
    if (!own) return;
    assign(entry, nullptr);
    if (!own->widgets.empty()) return;

    // The index is taken before Destroy removes own, because the next draw call then moves into
    // it: X, N, R without N leaves R at 1. At 0 or past the end, one neighbour is lacking.
    const auto at = std::size_t(std::ranges::find(draw_calls_, own) - draw_calls_.begin());
    UIDrawCall::Destroy(own);
    if (at == 0 || at >= draw_calls_.size()) return;
    UIDrawCall* const previous = draw_calls_[at - 1];
    UIDrawCall* const next = draw_calls_[at];
    if (!drawn_alike(*previous, *next)) return;
    next->widgets.walk([&](PanelEntry& other) { assign(other, previous); });
    UIDrawCall::Destroy(next);
}

bool DrawCallList::fill() {
    bool any = false;
    // Runs backwards, since Destroy shortens the list and would shift draw calls not yet visited.
    for (std::size_t i = draw_calls_.size(); i-- > 0;) {
        UIDrawCall* const drawCall = draw_calls_[i];
        if (!drawCall->is_due()) continue;
        any = true;
        if (!drawCall->fill()) UIDrawCall::Destroy(drawCall);
    }
    return any;
}

void DrawCallList::forget(UIDrawCall* drawCall) {
    drawCall->widgets.walk([](PanelEntry& entry) { assign(entry, nullptr); });
    const auto found = std::find(draw_calls_.rbegin(), draw_calls_.rend(), drawCall);
    // The step with std::next makes base point at the element itself instead of behind it.
    if (found != draw_calls_.rend()) draw_calls_.erase(std::next(found).base());
}

void DrawCallList::clear() {
    while (!draw_calls_.empty()) UIDrawCall::Destroy(draw_calls_.back());
}

}  // namespace client
