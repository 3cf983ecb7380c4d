// `Overlay`: texts, buttons and lines over everything that cameras draw, for developers.
//
// A component that has something to show says so anew in each frame, in one more step:
//
//     class Notice : public Component, public OverlayStep {
//     public:
//         Notice() : OverlayStep(this) {}
//         void draw_overlay() override {
//             Overlay::label({0, 0, 400, 24}, "60 frames a second", {20, {1, 0, 0, 1}});
//             if (Overlay::button({0, 24, 200, 60}, "Close")) destroy(this);
//         }
//     };
//
// The step runs while the component is active, after all cameras have drawn and before the picture
// is shown. What one throws is logged, and the others go on.
//
// Rectangles are in pixels from the screen's top left. Where a component's would lie on those of
// an earlier one, all of its own but lines move aside, from the next frame on. Texts are UTF-8;
// they stand in front of all boxes and lines, and aren't cut to their rectangle. While there is
// nothing to show, this costs a frame next to nothing. Main thread.
#pragma once

#include <string_view>

#include "engine/math.h"

namespace engine {

class Component;
class Font;

class OverlayStep {
public:
    virtual void draw_overlay() = 0;

protected:
    explicit OverlayStep(Component* owner);
    ~OverlayStep();
    OverlayStep(const OverlayStep&) = delete;
    OverlayStep& operator=(const OverlayStep&) = delete;

private:
    friend void draw_overlays();
    Component* owner_;
    Vector2 aside_{0, 0};  // from where it wants to be
};

struct OverlayStyle {
    int size = 16;  // pixels
    Color color{1, 1, 1, 1};
};

// Places under each other, from a corner on: a vertical group.
//
//     OverlayColumn column{{10, 10}};
//     Overlay::text_field(column.take(350, 25), "...");
struct OverlayColumn {
    Vector2 at{0, 0};
    float gap = 4;

    Rect take(float width, float height) {
        const Rect place{at.x, at.y, width, height};
        at.y += height + gap;
        return place;
    }
};

class Overlay {
public:
    // The font of all texts; without one there are none. A higher folder has it.
    static inline Font* (*font)() = nullptr;

    static void label(const Rect& area, std::string_view text, const OverlayStyle& style = {});

    // True once for each click: pressed and let go in its rectangle. The game sees nothing of it.
    static bool button(const Rect& area, std::string_view text);
    static bool has_button_at(
        Vector2 position);  // in pixels from the lower left, as `Input` has it

    static void box(const Rect& area, Color color);

    // In a box. It can't be edited.
    static void text_field(const Rect& area, std::string_view text);

    // From (0, 0), the screen's lower left, to (1, 1).
    static void line(Vector2 from, Vector2 to, Color color);

    // As the main camera sees them, but in front of everything. What reaches behind it is cut off,
    // a triangle as a whole.
    static void line_in_world(Vector3 from, Vector3 to, Color color);
    static void triangle_in_world(Vector3 a, Vector3 b, Vector3 c, Color color);
};

// Runs the steps, and draws what they said. `Frame::overlay` is where it belongs.
void draw_overlays();

}  // namespace engine
