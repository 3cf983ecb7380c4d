// `DropDown`: the widgets of an open `UIPopupList`: a background, a row for each item, and a
// highlight behind the row that is hovered or navigated to. It shows the items as they were when it
// opened.
#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "engine/scene/component.h"
#include "ui/toolkit/ui_types.h"

namespace client {

class UIPanel;
class UIPopupList;
class UIWidget;

class DropDown : public engine::Component {
public:
    static constexpr float kAnimationTime = 0.15f;

    // On a new child of the panel, against the control's lower or upper edge.
    static DropDown* open(UIPopupList& list, UIPanel& panel, bool above,
                          const std::function<void(std::string item)>& on_press);
    void unfold();              // fades, slides and scales in
    void close(bool animated);  // and destroys its object

    std::optional<std::string> highlighted() const;
    void step(int rows);

    static void describe(engine::Describe<DropDown>& c);

private:
    struct Row {
        std::string item;
        float y;  // of its middle
    };

    void highlight(std::size_t row, bool instant);

    std::vector<Row> rows_;
    std::size_t highlighted_ = 0;
    Ref<UIWidget> highlight_;
    Vector3 folded_at_{0};
};

}  // namespace client
