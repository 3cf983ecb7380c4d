// `DrawCallList`: the draw calls of one panel in drawing order, and which widget goes into which.
//
// It keeps one promise: each draw call holds an unbroken run of the widgets that have any, and the
// runs stand in the widgets' order. Only `tell_widgets` runs callbacks.
#pragma once

#include <vector>

#include "ui/toolkit/panel_entry.h"

namespace client {

class DrawCallList {
public:
    using Widgets = ChangingList<PanelEntry>;  // of the panel, sorted

    explicit DrawCallList(UIPanel& panel) : panel_(panel) {}

    const std::vector<UIDrawCall*>& all() const { return draw_calls_; }

    // The widget's quads have changed. Its draw call takes them, unless it no longer suits it.
    void take_quads(PanelEntry& entry);

    // Finds room for those that show and have none: with a neighbour, or in a new draw call, which
    // may split another.
    void place(Widgets& widgets);

    // Sorts all widgets into runs anew, in the draw calls that they have where it can.
    void rebuild(Widgets& widgets);

    // Brings all meshes up to date, and destroys those without quads. Whether any was due.
    bool fill();

    // Once all is in order, tells the widgets that got or lost a draw call since the last time.
    static void tell_widgets();

    // Takes the widget out. Two runs that only it kept apart become one.
    void release(PanelEntry& entry);

    void forget(UIDrawCall* drawCall);  // that is being destroyed
    void clear();

private:
    static void assign(PanelEntry& entry, UIDrawCall* drawCall, Material* toAdopt = nullptr);
    static bool merge(PanelEntry& neighbour, PanelEntry& entry);
    UIDrawCall* create(UIWidget& widget);
    void insert_after(const UIDrawCall* before, UIDrawCall* drawCall);
    void split(UIDrawCall& drawCall, const PanelEntry& from);

    UIPanel& panel_;
    std::vector<UIDrawCall*> draw_calls_;
    bool some_wait_ = false;  // widgets with quads, for a draw call
};

}  // namespace client
