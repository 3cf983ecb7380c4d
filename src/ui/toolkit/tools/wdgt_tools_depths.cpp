/*
 * Reads and rewrites the depths that order panels among panels and widgets among widgets.
 * Adjusting adds a number to one group and leaves all the rest alone, while bringing forward,
 * pushing back and normalizing renumber a whole set from 0 without gaps. For the moves, an object
 * with a panel of its own stands for panels, one that is merely inside a panel stands for widgets,
 * and anything else changes nothing. No state is kept between calls.
 */
#include "engine/physics/box_collider_2d.h"
#include "engine/physics/collider.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_panel.h"
#include "ui/toolkit/ui_widget.h"

namespace client {
namespace {

constexpr int kPanels = 1, kWidgets = 2;

// Whose depths move with the object: the panels at and below it, or else its panel's widgets.
template <typename T>
std::vector<T*> moving_with(SceneObject& object) {
    std::vector<T*> found = object.components_in_children<T>(true);
    if constexpr (std::is_same_v<T, UIWidget>) {
        const UIPanel* const panel = UIPanel::Find(&object.transform());
        // The search below the object also finds widgets of nested panels. Those are ordered
        // within their own panel, so they stay as they are.
        std::erase_if(found,
                      [panel](T* widget) { return UIPanel::Find(&widget->transform()) != panel; });
    }
    return found;
}

// 0 means that nothing can be moved, which covers null and objects outside any panel. AdjustDepth
// returns this number to its caller.
int kind_of(SceneObject* object) {
    if (!object) return 0;
    if (object->component<UIPanel>()) return kPanels;
    return UIPanel::Find(&object->transform()) ? kWidgets : 0;
}

template <typename T>
void shift(SceneObject& object, int by) {
    for (T* rect : moving_with<T>(object)) {
        // The sum is made in 64 bits, so a depth near INT32_MAX stops there instead of
        // overflowing.
        rect->set_depth(
            int(std::clamp<std::int64_t>(std::int64_t{rect->depth()} + by, INT32_MIN, INT32_MAX)));
    }
}

// Numbers `all` and `shifted` in the order that they would have if those were moved by so much.
// They aren't really: a widget's depth has limits, at which they would all become equal.
template <typename T>
void renumber(std::vector<T*> all, std::vector<T*> shifted = {}, int by = 0) {
    // Sorted by address for the binary search below, which keeps a moved item from being listed
    // twice. Nulls are dropped from the first list only, so the second must have none.
    std::ranges::sort(shifted);
    std::erase_if(all, [&](T* rect) { return !rect || std::ranges::binary_search(shifted, rect); });
    std::vector<std::pair<std::int64_t, T*>> order;
    for (T* rect : all) order.emplace_back(rect->depth(), rect);
    for (T* rect : shifted) order.emplace_back(std::int64_t{rect->depth()} + by, rect);
    // Ties go by id, so the order doesn't depend on how the lists were gathered.
    std::ranges::stable_sort(
        order, {}, [](const auto& entry) { return std::pair(entry.first, entry.second->id()); });
    int depth = 0;
    for (std::size_t i = 0; i < order.size(); ++i) {
        // Equal depths stay equal: -5, 3, 3, 10 become 0, 1, 1, 2.
        if (i > 0 && order[i].first != order[i - 1].first) ++depth;
        order[i].second->set_depth(depth);
    }
}

// With depths 0, 1, 2 and the first moved by 1000, the order is 1, 2, 1000, and the moved one ends
// at 2. Something more than 1000 above it would stay in front.
void reorder(SceneObject* object, int by) {
    if (const int kind = kind_of(object); kind == kPanels) {
        renumber(WDGTTools::FindActive<UIPanel>(), moving_with<UIPanel>(*object), by);
    } else if (kind == kWidgets) {
        renumber(WDGTTools::FindActive<UIWidget>(), moving_with<UIWidget>(*object), by);
    }
}

}  // namespace

int WDGTTools::CalculateRaycastDepth(SceneObject* object) {
    if (!object) return 0;
    if (auto* const own = object->component<UIWidget>()) return own->raycastDepth();
    const std::vector<UIWidget*> widgets = object->components_in_children<UIWidget>();
    // Without widgets the result is 0; if there are some but all are disabled, it stays INT32_MAX.
    int lowest = widgets.empty() ? 0 : INT32_MAX;
    for (UIWidget* widget : widgets) {
        if (widget->enabled()) lowest = std::min(lowest, widget->raycastDepth());
    }
    return lowest;
}

int WDGTTools::CalculateNextDepth(SceneObject* object, bool ignoreChildrenWithColliders) {
    if (!object) return 0;
    std::optional<int> highest;
    for (const UIWidget* widget : object->components_in_children<UIWidget>()) {
        const SceneObject& holder = widget->object();
        // The object's own widget counts even if it has a collider; only those below it are passed
        // over.
        if (ignoreChildrenWithColliders && &holder != object &&
            (holder.component<engine::Collider>() || holder.component<engine::BoxCollider2D>())) {
            continue;
        }
        highest = std::max(highest.value_or(INT32_MIN), widget->depth());
    }
    // A highest depth of -3 gives -2, and INT32_MAX gives itself, as there is nothing above it.
    return highest ? std::min(*highest, INT32_MAX - 1) + 1 : 0;
}

int WDGTTools::AdjustDepth(SceneObject* object, int adjustment) {
    const int kind = kind_of(object);
    if (kind == kPanels) shift<UIPanel>(*object, adjustment);
    if (kind == kWidgets) shift<UIWidget>(*object, adjustment);
    return kind;
}

void WDGTTools::BringForward(SceneObject* object) { reorder(object, 1000); }
void WDGTTools::PushBack(SceneObject* object) { reorder(object, -1000); }

void WDGTTools::NormalizeDepths() {
    NormalizeWidgetDepths();
    NormalizePanelDepths();
}

void WDGTTools::NormalizeWidgetDepths() { renumber(FindActive<UIWidget>()); }

void WDGTTools::NormalizeWidgetDepths(SceneObject* object) {
    if (object) renumber(object->components_in_children<UIWidget>());
}

void WDGTTools::NormalizeWidgetDepths(const std::vector<UIWidget*>& widgets) { renumber(widgets); }
void WDGTTools::NormalizePanelDepths() { renumber(FindActive<UIPanel>()); }

}  // namespace client
