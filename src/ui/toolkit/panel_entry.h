// `PanelEntry`: what a panel knows of one widget. How a change comes to the screen:
//
//     the widget         adds to what is `due` in its entry and at its panel (`UIWidget::request`)
//     `UIPanel`          has its next pass do that (`ui_panel_pass.cpp`)
//     `DrawCallList`     gives the widget a draw call, which nobody else does
//     `UIDrawCall`       puts its quads into the mesh
//
// A widget is one in private, and hands itself as such to the panel that it joins.
#pragma once

#include "ui/toolkit/changing_list.h"
#include "ui/toolkit/ui_geometry.h"

namespace client {

class UIDrawCall;
class UIPanel;
class UIWidget;

// What the next pass has to do for a widget; for a panel, what any of its widgets waits for.
struct Due {
    bool resources : 1 = false;  // `UpdateRes`
    bool update : 1 = false;     // `OnUpdate`, which a fill brings along
    bool fill : 1 = false;       // `OnFill`
    bool fade : 1 = false;       // another alpha for the vertices that it has
    bool move : 1 = false;       // its quads lie elsewhere in the panel

    bool quads() const { return fill || fade || move; }
    Due& operator|=(Due more) {
        resources |= more.resources;
        update |= more.update;
        fill |= more.fill;
        fade |= more.fade;
        move |= more.move;
        return *this;
    }
};

struct PanelEntry {
    UIWidget& widget();
    const UIWidget& widget() const;

    Due due{.resources = true, .update = true, .fill = true};

    // The panel's.
    UIPanel* owner = nullptr;
    ListPlace place = 0;             // in the panel, or among those that wait for one
    std::uint32_t updated_in = 0;    // the last pass that ran `UpdateSelf`
    std::uint32_t seen_changes = 0;  // of its transform

    // The `DrawCallList`'s.
    UIDrawCall* draw_call = nullptr;
    bool being_told = false;  // of its draw call, which it must not leave meanwhile

    // The draw call's: its place there, and where its vertices are, unless that is dirty.
    ListPlace place_in_draw_call = 0;
    struct {
        int first = 0, count = 0;
        ExtraChannels extras;
    } written;
};

}  // namespace client
