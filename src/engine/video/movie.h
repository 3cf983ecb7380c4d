// `Movie`: a video over the whole screen, in front of all that cameras draw.
//
//     Movie::play(path, black, Movie::Control::kTouchEnds, Movie::Scaling::kFit);
//
// It outlives scenes, and goes by itself at its end, or with a logged error when it can't be
// played. A new one replaces the former. The game goes on behind it, but gets no touches or keys.
#pragma once

#include <string>

#include "engine/math.h"
#include "engine/scene/component.h"

namespace engine {

class VideoPlayer;

class Movie : public Component {
public:
    // No controls are drawn: with the first three, a touch, a click or a key ends it.
    enum class Control { kFull, kMinimal, kTouchEnds, kHidden };
    enum class Scaling {
        kNone,     // pixel for pixel
        kFit,      // whole and undistorted
        kFill,     // undistorted, and cut to the screen
        kStretch,  // whole, over the whole screen
    };

    static void play(std::string path, Color background, Control control, Scaling scaling);

    void enable() override;
    void disable() override;

    static void describe(Describe<Movie>& c);

private:
    void draw();

    Ref<VideoPlayer> player_;
    Color background_{0, 0, 0, 1};
    Control control_ = Control::kHidden;
    Scaling scaling_ = Scaling::kFit;
    int events_ = 0, overlay_ = 0;  // its listeners
};

}  // namespace engine
