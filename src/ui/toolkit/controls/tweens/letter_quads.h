// `LetterQuads`: what the two tweens of letters share. While attached, it hands them the quads of
// their object's label after each fill, letter by letter, with the letter's turn in their order.
#pragma once

#include <functional>
#include <span>
#include <vector>

#include "ui/toolkit/ui_types.h"

namespace client {

class UIGeometry;
class UILabel;

class LetterQuads {
public:
    enum class Order { Forward, Reverse, Random };

    void attach(SceneObject& object, std::function<void(UIGeometry&)> filled);
    void detach();  // the label is filled anew, as it is by itself
    void refill();

    // Puts the letters in order if their vertices are more or fewer than before, or after `forget`.
    // True when it did.
    bool arrange(const UIGeometry& geometry, Order order);
    void forget() { vertices_ = -1; }
    std::size_t count() const { return order_.size(); }

    // A letter with a shadow or an outline has several quads.
    using Visit =
        std::function<void(std::size_t turn, std::span<Vector3, 4>, std::span<Color32, 4>)>;
    void each(UIGeometry& geometry, const Visit& visit) const;

private:
    Ref<UILabel> label_;
    int listener_ = 0;
    int vertices_ = -1, copies_ = 1;
    std::vector<int> order_;
};

}  // namespace client
