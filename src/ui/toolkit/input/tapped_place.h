// `TappedPlace`: whether what was tapped is still what the player meant, for what clicks later.
//
// Scripts and lists use their rows again, also under a finger: within a frame they hide one, move
// it, fill it anew and show it. A frame later, when grids have put everything in its place, it has
// to lie where it was last seen, give or take half its width and half its height; else its click
// would buy something else. It is seen in every frame from the press on, so it may well move.
//
//     TappedPlace place_{*this, [this](bool same) { ... }};  // hears of each reuse, a frame later
//
//     void disable() override { place_.hide(); }
//     void enable() override {
//         if (!place_.show()) ...            // it was hidden for longer: no click
//     }
//     void press() { place_.press(); }
//     void click() {
//         if (!place_.is_settled()) return;  // it clicks once it has heard
//         place_.leave();
//         ...
//     }
//
// What glides also lies where it glides to, and where it came from, unless it was sent off while it
// was hidden. A list that scrolls takes the places of its rows along, and a scale that a window
// opens with doesn't count. A list that takes a row back tells all in it by the message "OnReuse".
//
// It can't tell that rows have moved up by one because another was sold, when each shows the next
// one's content in its old place. And what jumps further than its reach within two frames, and is
// refreshed meanwhile, loses its click.
#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <utility>

#include "engine/scene/routine.h"
#include "ui/toolkit/ui_types.h"

namespace client {

class TappedPlace {
public:
    using Told = std::function<void(bool same)>;

    TappedPlace(const engine::Component& tapped, Told told)
        : tapped_(tapped), told_(std::move(told)) {}
    TappedPlace(const TappedPlace&) = delete;
    ~TappedPlace() { leave(); }

    void press();  // from now on it is seen
    void leave();  // no longer: it clicks, or never will

    void hide();  // or its list takes it back
    bool show();  // whether that was in this frame
    bool is_settled() const { return reused_since_ == kNever; }
    bool settle();  // at once, since another press can't wait: whether it is the same

private:
    static constexpr std::uint32_t kNever = ~0u;

    engine::Routine look_in_each_frame();
    void look();
    void see();
    bool is_same() const;
    Vector2 goal() const;  // where it glides to, or is
    bool is_hidden_in_this_frame() const;

    const engine::Component& tapped_;
    const Told told_;
    engine::Routine looks_;
    std::array<Vector2, 2> seen_{};  // where it was, and its goal
    Vector2 hidden_goal_{0};
    bool is_sent_off_ = false;             // to another goal while it was hidden
    std::uint32_t hidden_in_ = kNever;     // the last frame with a reuse
    std::uint32_t reused_since_ = kNever;  // the first that it hasn't told of
};

}  // namespace client
