/*
 * Runs the pass that turns changed widgets into filled, placed and numbered draw calls.
 * `UpdatePanel` lets waiting widgets start, has pictures requested, then goes over the panels by
 * depth in up to `kRounds` rounds and numbers the render queues last, when the draw call counts
 * are settled. Within a panel, `UpdateSelf` brings widgets and their quads up to date before it
 * batches and fills. Callbacks can change widgets and panels at many points, so the flags here and
 * the due marks of panels and widgets carry such changes into a later round or pass.
 */
#include "engine/application/time.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/reset.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/bridge/hud_hook.h"
#include "ui/toolkit/controls/tweens/ui_tweener.h"
#include "ui/toolkit/tools/wdgt_math.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_panel.h"
#include "ui/toolkit/ui_root.h"
#include "ui/toolkit/ui_widget.h"

namespace client {
namespace {

// How often a pass goes over what changed while it ran; the rest waits for the next.
constexpr int kRounds = 4;

// `passing` keeps a pass from starting inside another, `refill` asks for one more round,
// `listChanged` ends a walk over the panels early, and `unsorted` has them sorted before the next
// use.
bool passing = false, refill = false, listChanged = false, unsorted = false;
const engine::Reset reset{UIPanel::processResRequest, UIPanel::profilerUpdate,
                          UIPanel::selfLateUpdate, UIPanel::mPerDrawcallRQStep};

// Lowers the flag on the way out, also when a callback throws; otherwise no later pass would run.
struct Passing {
    Passing() { passing = true; }
    ~Passing() { passing = false; }
};

// True for the first who asks in a frame.
bool first_in_frame(std::uint32_t& last) {
    // The exchange stores the current frame number and returns the old one, so a second call in
    // the same frame compares equal and gets false.
    return std::exchange(last, engine::Time::frame()) != engine::Time::frame();
}

// Computed in 64 bits and clamped, so a queue near the limits can't overflow. Queue 3000 with 2
// steps of 5 gives 3010.
int sum(std::int64_t queue, std::int64_t steps) {
    return int(std::clamp<std::int64_t>(queue + steps * UIPanel::mPerDrawcallRQStep, INT32_MIN,
                                        INT32_MAX));
}

}  // namespace

void UIPanel::list_changed() { listChanged = unsorted = true; }

void UIPanel::RefillInThisPass() { refill = true; }

void UIPanel::update() {
    if (selfLateUpdate) UITweener::UpdateTweener();
}

void UIPanel::late_update() {
    static std::uint32_t last = 0;
    if (selfLateUpdate && first_in_frame(last)) UpdatePanel();
}

void UIPanel::UpdatePanel() {
    if (passing) return;
    if (update_hud_texts) update_hud_texts();
    const Passing running;
    // A new number for the pass lets `update_due_widgets` tell which widgets it has updated
    // already.
    ++pass_;
    const auto sort = [] {
        if (!std::exchange(unsorted, false)) return;
        panels().sort_by([](const UIPanel& panel) { return std::pair(panel.depth(), panel.id()); });
    };

    CreateWidgetsPanel();
    sort();
    panels().walk([](UIPanel& panel) { panel.UpdaetWidgetsRes(); });
    // The hook is called through a copy, so it may replace or clear `processResRequest` while it
    // runs.
    if (const auto hook = processResRequest) hook();
    refill = true;
    // Setting `refill` just above guarantees the first round. Another follows only if someone
    // raised the flag again in the meantime, and sorting comes first as depths may have changed.
    for (int round = 0; round < kRounds && std::exchange(refill, false); ++round) {
        sort();
        update_panels();
    }
    DrawCallList::tell_widgets();
    sort();
    number_render_queues();
    if (const auto hook = profilerUpdate) hook();
}

// A panel that isn't in the list is left alone. The queues are numbered for all panels, because a
// new count of draw calls here shifts those of the panels that follow.
void UIPanel::Refresh() {
    if (passing || !panels().contains(this)) return;
    const Passing running;
    ++pass_;
    CreateWidgetsPanel();
    UpdaetWidgetsRes();
    UpdateSelf();
    number_render_queues();
}

void UIPanel::CreateWidgetsPanel() {
    creatingPanelList().walk([](PanelEntry& waiting) { waiting.widget().start(); });
}

// Once a panel joins, leaves or changes its depth, the walk stops after the current panel, as the
// order it follows may no longer hold.
void UIPanel::update_panels() {
    listChanged = false;
    panels().walk([](UIPanel& panel) {
        panel.UpdateSelf();
        return !listChanged;
    });
}

// An automatic panel with 3 draw calls starts at 3000 and pushes the next to 3015. An explicit one
// puts all its draw calls into one queue and so takes a single step. The maximum keeps a panel
// with a low queue of its own from pulling later ones back. Sequence numbers run on across panels,
// without gaps.
void UIPanel::number_render_queues() {
    int queue = 3000, sequence = 0;
    panels().walk([&](UIPanel& panel) {
        if (panel.renderQueue == RenderQueue::Automatic) panel.startingRenderQueue = queue;
        panel.first_sequence_ = sequence;
        panel.UpdateDrawCalls();
        const int count = panel.drawCallCount();
        const int steps = panel.renderQueue == RenderQueue::Explicit ? std::min(count, 1) : count;
        queue = std::max(queue, sum(panel.startingRenderQueue, steps));
        sequence += count;
    });
}

// Marks are cleared before the calls they stand for, so a request made during `UpdateRes` survives
// for the next pass.
void UIPanel::UpdaetWidgetsRes() {
    if (!due_.resources) return;
    due_.resources = false;
    sort_widgets();
    widgets_.walk([](PanelEntry& entry) {
        if (!entry.due.resources) return;
        entry.due.resources = false;
        entry.widget().UpdateRes();
    });
}

void UIPanel::UpdateSelf() {
    CheckAnchor();
    UpdateLayers();
    refill_what_lost_its_texture();
    UpdateWidgets();
    // A callback may have disabled the panel by now, and its draw calls are then cleared already.
    if (!WidgetActived) return;

    sort_widgets();
    if (std::exchange(mRebuild, false)) {
        FillAllDrawCalls();
    } else {
        draw_calls_.place(widgets_);
    }
    fill_draw_calls();
}

// Only rects directly below the panel are told here. The draw calls are objects of their own and
// need the new layer set separately.
void UIPanel::UpdateLayers() {
    const int layer = object().layer();
    if (std::exchange(mLayer, layer) == layer) return;
    widgets_.walk([this](PanelEntry& entry) {
        if (entry.widget().parent() == this) entry.widget().CheckLayer();
    });
    ResetAnchors();
    for (UIDrawCall* drawCall : drawCalls()) drawCall->object().set_layer(layer);
}

// Or it would show as white.
void UIPanel::refill_what_lost_its_texture() {
    // Widgets are collected first, since rebinding can change the very lists being walked. The
    // references are tested before each call because the one before may have destroyed the widget.
    std::vector<Ref<UIWidget>> showing;
    for (UIDrawCall* drawCall : drawCalls()) {
        if (!drawCall->drop_lost_texture()) continue;
        drawCall->widgets.walk([&](PanelEntry& entry) { showing.emplace_back(&entry.widget()); });
    }
    for (const Ref<UIWidget>& widget : showing) {
        if (widget) widget->MarkAsChanged();
        if (widget) widget->RebindPanel();
    }
}

void UIPanel::UpdateWidgets() {
    const bool forced = dragged_ && !cullWhileDragging;
    // Going in or out of the forced state changes what is hidden, so it calls for a full test like
    // a new clip region.
    mResized |= std::exchange(mForced, forced) != forced;

    is3DHudFollow = false;  // until such a widget updates itself, as it does with each pass

    // A widget that a callback takes out and puts back, as a new depth does, must not miss a frame.
    bool changed = false;
    for (int round = 0; round < kRounds && WidgetActived; ++round) {
        update_due_widgets();
        UIWidget::apply_fades();
        sort_widgets();
        changed |= update_geometries();
        // The sort flag is raised again when a widget joined during this round, which is what
        // another round is for.
        if (!mSortWidgets) break;
    }
    widgetListChanged = false;
    if (changed) onGeometryUpdated();
}

// A widget is updated at most once in a pass. If it is due again in a later round, the mark is
// kept on the panel, so the next pass comes back to it.
void UIPanel::update_due_widgets() {
    if (!due_.update && !due_.fill) return;
    due_.update = false;
    sort_widgets();
    widgets_.walk_with_newcomers([this](PanelEntry& entry) {
        if (!entry.due.update && !entry.due.fill) return;
        if (std::exchange(entry.updated_in, pass_) != pass_) {
            entry.widget().UpdateSelf();
        } else {
            due_.update = true;
        }
    });
}

bool UIPanel::any_widget_moved() const {
    return std::ranges::any_of(watched_, [](const Watched& widget) {
        return widget.transform->changes() != widget.changes;
    });
}

// The cheap way out for a panel at rest: with nothing due and no new clip region, it compares only
// the change counts of the watched transforms, and with static widgets not even those. The marks
// are cleared before the walk, so that what callbacks request during it isn't lost.
bool UIPanel::update_geometries() {
    if (!due_.quads() && !mResized && (widgetsAreStatic || !any_widget_moved())) return false;
    due_.fill = due_.fade = due_.move = false;
    const bool retest = std::exchange(mResized, false), clipped = hasCumulativeClipping();
    bool changed = false;
    watched_.clear();
    widgets_.walk([&](PanelEntry& entry) {
        const Transform& place = entry.widget().transform();
        if (retest || entry.due.quads() || entry.seen_changes != place.changes()) {
            changed |= update_geometry(entry, retest, clipped);
        }
        // Recorded after the update, so the count is the one the widget was left with, not the one
        // that made it due.
        watched_.push_back({&place, entry.seen_changes});
    });
    return changed;
}

bool UIPanel::update_geometry(PanelEntry& entry, bool retest, bool clipped) {
    UIWidget& widget = entry.widget();
    const auto is_own = [&] { return entry.owner == this; };  // callbacks may take it away
    // `UpdateTransform` stands first so that it also runs when a test is due anyway; the other way
    // round, `retest` would skip it.
    if ((widget.UpdateTransform() || retest) && is_own()) test_visibility(widget, clipped);
    if (!is_own() || !widget.UpdateGeometry() || !is_own()) return false;
    draw_calls_.take_quads(entry);
    return true;
}

// Listeners hear of a refill and also of a mere change in number, as when the last draw call goes
// and nothing is filled.
void UIPanel::fill_draw_calls() {
    const bool filled = draw_calls_.fill();
    for (UIDrawCall* drawCall : drawCalls()) {
        if (is3DHudFollow) {
            drawCall->AddThisToCommandBuffer();
        } else {
            drawCall->set_hud_follow(false);
        }
    }
    DrawCallList::tell_widgets();
    const int count = drawCallCount();
    if (std::exchange(last_draw_call_count_, count) != count || filled) onDrawCallsChanged();
}

bool UIPanel::used_for_ui() { return anchorCamera() && anchorCamera()->orthographic(); }

// Where whole units fall on whole pixels: the middle of a window of odd size lies between two.
Vector3 UIPanel::position_of_draw_calls() {
    const Transform& place = transform();
    // Without an orthographic camera there is no pixel grid to fit, and the world position is used
    // as it is.
    if (!used_for_ui()) return place.position();

    Vector3 position = place.local_position();
    // A clipped panel is put on whole units in its parent's space, before the parent's transform
    // is applied; z isn't rounded.
    if (mClipping != Clipping::None) {
        position = {WDGTMath::RoundToInt(position.x), WDGTMath::RoundToInt(position.y), position.z};
    }
    if (place.parent()) position = place.parent()->point_to_world(position);
    const Vector2 window = GetWindowSize();
    const float half_pixel = 1 / WDGTTools::screenSize().y / anchorCamera()->orthographic_size();
    if (WDGTMath::RoundToInt(window.x) % 2 != 0) position.x -= half_pixel;
    if (WDGTMath::RoundToInt(window.y) % 2 != 0) position.y += half_pixel;
    return position;
}

void UIPanel::UpdateDrawCalls() {
    drawCallClipRange = Vector4(0);
    // Halves the size only: a region of (10, 20, 200, 100) becomes (10, 20, 100, 50). A size of
    // zero falls back to half the screen.
    if (mClipping != Clipping::None)
        drawCallClipRange = finalClipRegion() * Vector4(1, 1, .5f, .5f);
    const Vector2 screen = WDGTTools::screenSize();
    if (drawCallClipRange.z == 0) drawCallClipRange.z = screen.x / 2;
    if (drawCallClipRange.w == 0) drawCallClipRange.w = screen.y / 2;
    if (drawCalls().empty()) return;

    const Vector3 position = position_of_draw_calls();
    const std::uint32_t changes = transform().changes();
    // Both tests are needed: a turn or a new scale leaves the position alone, while a new window
    // size can shift the position without touching the transform.
    const bool moved = position != draw_call_position_ || changes != placed_changes_;
    draw_call_position_ = position;
    placed_changes_ = changes;

    // By index: a queue's callback may destroy draw calls.
    for (std::size_t i = 0; i < drawCalls().size(); ++i) {
        UIDrawCall& drawCall = *drawCalls()[i];
        // A draw call that hasn't been placed yet is placed even if the panel stands still.
        if (!std::exchange(drawCall.hasSetTrans, true) || moved) {
            drawCall.transform().set_local_position(position);
            drawCall.transform().set_local_rotation(transform().rotation());
            drawCall.transform().set_local_scale(transform().world_scale());
        }
        drawCall.alwaysOnScreen = alwaysOnScreen && !hasClipping();
        drawCall.clipTexture = mClipTexture;
        drawCall.set_sortingOrder(mSortingOrder);
        if (auto* renderer = drawCall.renderer()) renderer->set_sequence(first_sequence_ + int(i));
        // Explicit panels give all their draw calls the same queue; the others go up one step per
        // index.
        drawCall.set_renderQueue(
            sum(startingRenderQueue, renderQueue == RenderQueue::Explicit ? 0 : std::int64_t(i)));
    }
}

}  // namespace client
