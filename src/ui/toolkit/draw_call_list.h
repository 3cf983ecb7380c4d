// `DrawCallList`: the draw calls of one panel in drawing order, and which widget goes into which.
//
// It keeps one promise: each draw call holds an unbroken run of the widgets that have any, and the
// runs stand in the widgets' order. Nothing here runs a widget's callbacks.
#pragma once

#include <vector>

#include "ui/toolkit/changing_list.h"

namespace client {

class UIDrawCall;
class UIPanel;
class UIWidget;

class DrawCallList {
public:
    explicit DrawCallList(UIPanel& panel) : panel_(panel) {}

    const std::vector<UIDrawCall*>& all() const { return draw_calls_; }

    // Sorts all widgets into runs anew, in the draw calls that they have where it can.
    void rebuild(ChangingList<UIWidget>& widgets);

    // Finds room for those that show and have none: with a neighbour, or in a new draw call, which
    // may split another. Those that no longer show leave theirs.
    void place(ChangingList<UIWidget>& widgets);

    // Takes the widget out. Two runs that only it kept apart become one.
    void release(UIWidget& widget);

    // Whether it still is drawn as its draw call draws.
    static bool fits(UIWidget& widget, const UIDrawCall& drawCall);

    void forget(UIDrawCall* drawCall);  // that is being destroyed
    void clear();

private:
    static bool merge(UIWidget& neighbour, UIWidget& widget);
    UIDrawCall* create(UIWidget& widget);
    void insert_after(const UIDrawCall* before, UIDrawCall* drawCall);
    void split(UIDrawCall& drawCall, UIWidget& from);

    UIPanel& panel_;
    std::vector<UIDrawCall*> draw_calls_;
};

}  // namespace client
