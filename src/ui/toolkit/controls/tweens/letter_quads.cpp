#include "ui/toolkit/controls/tweens/letter_quads.h"

#include <algorithm>
#include <numeric>

#include "ui/toolkit/text/ui_label.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {

void LetterQuads::attach(SceneObject& object, std::function<void(UIGeometry&)> filled) {
    forget();
    label_ = object.component<UILabel>();
    if (!label_) return;
    listener_ = label_->onPostFill.add(
        [filled = std::move(filled)](UIWidget*, UIGeometry& geometry) { filled(geometry); });
}

void LetterQuads::detach() {
    refill();
    if (label_) label_->onPostFill.remove(listener_);
    label_ = nullptr;
}

void LetterQuads::refill() {
    if (label_) label_->UIWidget::MarkAsChanged();  // its text needs no new layout
}

bool LetterQuads::arrange(const UIGeometry& geometry, Order order) {
    const int vertices = std::min(geometry.verts.size, geometry.cols.size);
    const int copies = label_ ? label_->timesPrinted() : 1;
    if (vertices == vertices_ && copies == copies_) return false;
    vertices_ = vertices;
    copies_ = copies;
    order_.resize(std::size_t(vertices / copies / 4));
    std::iota(order_.begin(), order_.end(), 0);
    if (order == Order::Reverse) std::ranges::reverse(order_);
    for (std::size_t left = order == Order::Random ? count() : 0; left > 1; --left) {
        std::swap(order_[std::size_t(WDGTTools::RandomRange(0, int(left) - 1))], order_[left - 1]);
    }
    return true;
}

void LetterQuads::each(UIGeometry& geometry, const Visit& visit) const {
    for (int copy = 0; copy < copies_; ++copy) {
        for (std::size_t turn = 0; turn < count(); ++turn) {
            const int first = 4 * (copy * int(count()) + order_[turn]);
            visit(turn, std::span<Vector3, 4>(&geometry.verts[first], 4),
                  std::span<Color32, 4>(&geometry.cols[first], 4));
        }
    }
}

}  // namespace client
