// `Outline`: draws a rim around the silhouette of all renderers on and below its object.
//
//     Outline* rim = beast->add_component<Outline>();
//     rim->steady_on({1, 0.8f, 0, 1});
//
// The silhouette is made by the renderers' own shaders, so it has their pose however they bend, and
// the holes that they cut. The rim lies over all else that the camera shows, before its effects.
// Cameras that replace shaders draw none.
#pragma once

#include <optional>

#include "engine/graphics/cameras/seen_part.h"
#include "engine/graphics/marks/active_list.h"

namespace engine {

class Outline : public ActiveList<Outline> {
public:
    void steady_on(Color color) { steady_ = color; }
    void steady_off() { steady_.reset(); }

    // From one colour to the other and back, so many times in a second of the game. While it
    // flashes, the steady colour waits.
    void flashing_on(Color from, Color to, float frequency);
    void flashing_off() { flashing_.reset(); }

    void shine_like(const Outline& other) { steady_ = other.steady_, flashing_ = other.flashing_; }

    // As it is in this frame; none while both are off.
    std::optional<Color> color() const;

    // For cameras, whose picture has this size. The first records the silhouettes into a target of
    // their own, and tells whether there are any; the second then the rims, into the active target.
    static bool draw_silhouettes(CommandList& list, std::span<const SeenPart> seen, Rect area);
    static void draw_rims(CommandList& list);

    static void describe(Describe<Outline>& c);

private:
    struct Flashing {
        Color from, to;
        float frequency;
        double since;
    };

    std::optional<Color> steady_;
    std::optional<Flashing> flashing_;
};

}  // namespace engine
