/*
 * Lends out widgets by type and takes them back. On each shelf the first `used` entries are in use
 * and the rest idle, so getEmptyWidget only moves that border, and ClearWidget sets it back to
 * zero. When a label ends, give_to_pool clears its widgets and moves them to queues shared by all
 * labels, which pooled draws from. Records are weak here: each may have lost its object or its
 * widget, and is checked before it is handed out.
 */
#include "ui/framework/richtext/rich_widget_stock.h"

#include <deque>

#include "engine/reset.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_root.h"
#include "ui/toolkit/ui_widget.h"

namespace client {
namespace {

std::array<std::deque<Ref<RichWidget>>, RichWidget::kTypes> WidgetPool;
Ref<Transform> widgetPoolTrans;
const engine::Reset reset{WidgetPool, widgetPoolTrans};

bool is_whole(const Ref<RichWidget>& record) { return record && record->widget; }

// Null without a root.
Transform* pool_holder() {
    if (widgetPoolTrans || UIRoot::list().empty()) return widgetPoolTrans.get();
    constexpr std::string_view kName = "RichWidgetPool";
    SceneObject& root = UIRoot::list()[0]->object();
    // A holder left under the root by that name is removed first, so that only one remains.
    WDGTTools::Destroy(root.transform().find(kName));
    SceneObject* const holder = WDGTTools::AddChild(&root);
    holder->set_name(kName);
    holder->set_active(false);
    widgetPoolTrans = &holder->transform();
    return widgetPoolTrans.get();
}

RichWidget* pooled(RichWidget::WidgetType type) {
    for (auto& pool = WidgetPool[type]; !pool.empty();) {
        const Ref<RichWidget> first = std::move(pool.front());
        pool.pop_front();
        if (is_whole(first)) return first.get();
        // The record is alive but its widget is not, so the object is of no use to anyone.
        if (first) engine::destroy(&first->object());
    }
    return nullptr;
}

}  // namespace

RichWidget& RichWidgetStock::getEmptyWidget(RichWidget::WidgetType type, Transform& parent) {
    auto& [widgets, used] = shelves_[type];
    while (used < widgets.size() && !is_whole(widgets[used])) {
        // Erasing moves the next record to the same index, so `used` stays where it is.
        widgets.erase(widgets.begin() + std::ptrdiff_t(used));
    }
    if (used == widgets.size()) {
        RichWidget* const old = pooled(type);
        widgets.push_back(old ? old : RichWidget::make(type, parent.object()));
    }
    RichWidget& taken = *widgets[used++];
    taken.move_under(parent);
    taken.widget->set_enabled(true);
    return taken;
}

std::vector<Ref<RichWidget>> RichWidgetStock::in_use() const {
    std::vector<Ref<RichWidget>> all;
    for (const auto& [widgets, used] : shelves_) {
        std::ranges::copy_if(std::span(widgets).first(used), std::back_inserter(all), is_whole);
    }
    return all;
}

void RichWidgetStock::ClearWidget() {
    // Collected before the counters drop to zero, since in_use goes by them.
    const std::vector<Ref<RichWidget>> shown = in_use();
    for (Shelf& shelf : shelves_) shelf.used = 0;
    for (const Ref<RichWidget>& record : shown) {
        // Checked again, because clearing one widget may destroy others.
        if (record) record->ClearRichWidget();
    }
    for (Shelf& shelf : shelves_) {
        std::erase_if(shelf.widgets, [](const Ref<RichWidget>& record) {
            if (!record || !record->has_been_clicked()) return false;
            engine::destroy(&record->object());
            return true;
        });
    }
}

void RichWidgetStock::give_to_pool() {
    // Clearing first also destroys the clicked ones, so none of them reaches another label.
    ClearWidget();
    for (std::size_t type = 0; type < shelves_.size(); ++type) {
        for (const Ref<RichWidget>& record : std::exchange(shelves_[type].widgets, {})) {
            if (!is_whole(record)) continue;
            if (Transform* const holder = pool_holder()) {
                record->move_under(*holder);
                WidgetPool[type].push_back(record);
            } else {
                engine::destroy(&record->object());
            }
        }
    }
}

}  // namespace client
