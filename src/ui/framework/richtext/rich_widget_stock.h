// `RichWidgetStock`: the widgets of one rich label, in use or idle.
//
// None is destroyed while there is a UI, but for those that were clicked: scripts have had those in
// hand, and nothing that they did to one may show in the next text. A layout takes the label's idle
// ones first, then those that ended labels have left in the pool, and only then new ones. The pool
// is the inactive object "RichWidgetPool" under the first root. A widget that somebody has
// destroyed is forgotten.
#pragma once

#include <array>

#include "ui/framework/richtext/rich_widget.h"

namespace client {

class RichWidgetStock {
public:
    // In use from now on, and under that parent.
    RichWidget& getEmptyWidget(RichWidget::WidgetType type, Transform& parent);
    std::vector<Ref<RichWidget>> in_use() const;

    void ClearWidget();  // all become idle
    void give_to_pool();

private:
    struct Shelf {
        std::vector<Ref<RichWidget>> widgets;
        std::size_t used = 0;  // the first ones
    };
    std::array<Shelf, RichWidget::kTypes> shelves_;
};

}  // namespace client
