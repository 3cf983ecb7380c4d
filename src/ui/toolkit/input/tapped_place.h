// `TappedPlace`: whether what was tapped is still what the player meant, for what clicks later.
//
// Scripts and lists use their rows again, also under a finger: within a frame they hide one, move
// it, fill it anew and show it. Once that is done it has to be where it was pressed, give or take
// half its shorter side; else its click would buy something else. From then on it may move.
//
//     void disable() override { place_.reuse(); }
//     void enable() override {
//         if (!place_.is_reused()) return;
//         place_.when_laid_out([self = Ref(this)] {
//             if (self && !self->place_.settle(self->object())) ...  // the click is called off
//         });
//     }
//
// Until then, a click that falls due has to wait.
//
// A list that scrolls takes the places of its rows along, what glides in is where it glides to, and
// a scale that a window opens with doesn't count. A list that takes a row back tells all in it by
// the message "OnReuse".
#pragma once

#include <cstdint>
#include <functional>

#include "ui/toolkit/ui_types.h"

namespace client {

class TappedPlace {
public:
    void press(const SceneObject& tapped);
    void reuse();            // it is hidden, or its list takes it back
    bool is_reused() const;  // in this frame
    // Calls back in the next frame, when scripts and grids have put everything in its place.
    static void when_laid_out(std::function<void()> settle);
    bool settle(const SceneObject& tapped);  // whether it is where it was pressed
    bool is_settled() const { return reused_in_ == kNever; }

private:
    static constexpr std::uint32_t kNever = ~0u;

    Vector2 pressed_at_{0};
    std::uint32_t reused_in_ = kNever;  // the frame
};

}  // namespace client
