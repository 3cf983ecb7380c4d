/*
 * Runs the overlay steps once a frame and gathers what they show. `draw_overlays` brings the
 * current press up to date, then calls each active step; the static functions of `Overlay` add
 * shapes to the shared picture and note the rectangles they take. From those `room_aside` finds
 * how far the step has to shift in its next run. The picture is drawn at the end, while the button
 * rectangles stay for `has_button_at` until the next frame.
 */
#include "engine/graphics/overlay/overlay.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <span>
#include <vector>

#include "engine/application/device.h"
#include "engine/application/input.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/overlay/overlay_picture.h"
#include "engine/reset.h"
#include "engine/scene/step_list.h"

namespace engine {
namespace {

constexpr Color kBox{0.24f, 0.28f, 0.36f, 0.85f}, kPressedBox{0.25f, 0.45f, 0.75f, 0.9f};
constexpr int kControlSize = 20;

// Null where one left while they run.
std::vector<OverlayStep*> steps;

struct State {
    OverlayPicture picture;
    // The press that is going on, or ends in this frame; of several fingers, the first one's.
    struct Press {
        int finger;
        Vector2 began, now;
        bool over = false;
    };
    std::optional<Press> press;

    std::vector<Rect> buttons;  // as they stood in the last frame

    Vector2 aside{0, 0};      // of the step that runs
    std::vector<Rect> taken;  // by the steps of this frame
};
State state;
const Reset reset{state};

Vector2 from_top(Vector2 position) { return {position.x, float(Screen::height()) - position.y}; }

// The left and top edges belong to the area, the right and bottom ones don't, so a point between
// two touching buttons hits one.
bool contains(const Rect& area, Vector2 point) {
    return point.x >= area.x && point.x < area.x + area.width && point.y >= area.y &&
           point.y < area.y + area.height;
}

bool meet(const Rect& a, const Rect& b) {
    return a.x < b.x + b.width && b.x < a.x + a.width && a.y < b.y + b.height &&
           b.y < a.y + a.height;
}

// Where the step that runs has it.
Rect take(Rect area) {
    // The shift is part of what is noted in `taken`, which `room_aside` relies on when it
    // subtracts it again.
    area.x += state.aside.x;
    area.y += state.aside.y;
    state.taken.push_back(area);
    return area;
}

// How far aside what was taken from `first` on has room: at its own place, or else where it stands,
// or else to the right of what is in the way, or further down.
Vector2 room_aside(std::size_t first, Vector2 now) {
    constexpr float kGap = 4, kDown = 24;
    constexpr int kTries = 99;
    const std::span<const Rect> all = state.taken, before = all.first(first),
                                own = all.subspan(first);
    const auto in_the_way = [&](Vector2 by) -> const Rect* {
        for (Rect area : own) {
            // The rectangles were noted with the shift `now`. One wanted at x = 10 and shifted by
            // 50 stands at 60, so trying a shift of 0 gives 60 + 0 - 50 = 10.
            area.x += by.x - now.x;
            area.y += by.y - now.y;
            const auto met = std::ranges::find_if(before, [&](auto& b) { return meet(area, b); });
            if (met != before.end()) return &*met;
        }
        return nullptr;
    };
    Vector2 by(0);
    const Rect* other = in_the_way(by);
    // Staying put while the present place is free keeps a step from jumping about when its
    // neighbours change.
    if (other && !in_the_way(now)) return now;
    float left = INFINITY, right = 0;
    for (const Rect& area : own) {
        left = std::min(left, area.x - now.x);
        right = std::max(right, area.x + area.width - now.x);
    }
    // Each round goes 4 pixels right of what is in the way: with an own left of 10 and an obstacle
    // that ends at 200, the shift is 194. After the last try the shift is used even if something
    // still overlaps.
    for (int i = 0; other && i < kTries; ++i) {
        by.x = other->x + other->width + kGap - left;
        // Past the right edge it starts again at its own x, 24 pixels lower.
        if (right + by.x > float(Screen::width())) by = {0, by.y + kDown};
        other = in_the_way(by);
    }
    return by;
}

void follow_press() {
    std::optional<State::Press>& press = state.press;
    // A press that ended lasts for one frame, in which a button can answer to it, and is dropped
    // at the start of the next.
    if (press && press->over) press.reset();
    for (const Touch& touch : Input::covered()) {
        const Vector2 at = from_top(touch.position);
        if (touch.phase == TouchPhase::kBegan && !press) press = {touch.finger, at, at};
        // Other fingers are passed over until the press of the first is gone.
        if (!press || press->finger != touch.finger) continue;
        press->now = at;
        press->over = touch.phase == TouchPhase::kEnded;
        if (touch.phase == TouchPhase::kCanceled) press.reset();
    }
}

// A line of two pixels, wider on phones, in clip space.
void add_line(Vector2 from, Vector2 to, Color color) {
    const Vector2 pixels(Screen::width(), Screen::height());
    // Measured in pixels, since a unit of clip space is longer across a wide screen than up it,
    // which would slant the line's ends.
    const Vector2 along = (to - from) * pixels;
    const float length = glm::length(along);
    // Written this way round it also turns away NaN.
    if (!(length > 0)) return;
    const float width = std::max(2.0f, pixels.y / 540);
    // Clip space is two units across, so `width / pixels` is half the width, once to either side.
    const Vector2 aside = Vector2(-along.y, along.x) / length * width / pixels;
    state.picture.add_quad({from - aside, from + aside, to + aside, to - aside}, color);
}

// From the world into the clip space of the main camera; none without one.
std::optional<Matrix4x4> main_view() {
    const Camera* const eye = Camera::main();
    if (!eye) return {};
    return eye->projection() * eye->view();
}

constexpr float kNearest = 1e-4f;  // that a point in clip space may be to the eye
Vector2 on_screen(Vector4 point) { return Vector2(point) / point.w; }

}  // namespace

OverlayStep::OverlayStep(Component* owner) : owner_(owner) { steps.push_back(this); }
// Leaves a null instead of erasing, because a step may be destroyed while `draw_overlays` goes
// through the list by index.
OverlayStep::~OverlayStep() { std::ranges::replace(steps, this, nullptr); }

void Overlay::label(const Rect& place, std::string_view text, const OverlayStyle& style) {
    if (text.empty()) return;
    const auto size = float(style.size);
    // Estimated from bytes, not from glyphs: 20 bytes at size 16 take 176 pixels. It serves to
    // make room; the text is drawn whole.
    const Rect line = take({place.x, place.y, float(text.size()) * size * 0.55f, size});
    state.picture.add_text({line.x, line.y, place.width, place.height}, text, style.size,
                           style.color, false);
}

bool Overlay::button(const Rect& place, std::string_view text) {
    const Rect area = take(place);
    std::optional<State::Press>& press = state.press;
    // A finger that slides off and comes back holds the button again; one that began elsewhere
    // never does.
    const bool held = press && contains(area, press->began) && contains(area, press->now);
    state.buttons.push_back(area);
    state.picture.add_box(area, held ? kPressedBox : kBox);
    state.picture.add_text(area, text, kControlSize, {1, 1, 1, 1}, true);
    if (!held || !press->over) return false;
    press.reset();  // nothing below it gets the click as well
    return true;
}

bool Overlay::has_button_at(Vector2 position) {
    const Vector2 point = from_top(position);
    return std::ranges::any_of(state.buttons,
                               [&](const Rect& area) { return contains(area, point); });
}

void Overlay::box(const Rect& area, Color color) { state.picture.add_box(take(area), color); }

void Overlay::text_field(const Rect& place, std::string_view text) {
    const Rect area = take(place);
    state.picture.add_box(area, kBox);
    // A field 25 pixels high gets size 18, and from 27 on the size stays at 20.
    const int size = std::min(kControlSize, int(area.height * 0.75f));
    state.picture.add_text({area.x + 4, area.y + 2, area.width, area.height}, text, size,
                           {1, 1, 1, 1}, false);
}

void Overlay::line(Vector2 from, Vector2 to, Color color) {
    add_line(from * 2.0f - 1.0f, to * 2.0f - 1.0f, color);
}

void Overlay::line_in_world(Vector3 from, Vector3 to, Color color) {
    const auto view = main_view();
    if (!view) return;
    Vector4 a = *view * Vector4(from, 1), b = *view * Vector4(to, 1);
    // Puts the end with the greater w first: if that one isn't in front of the eye, neither is,
    // and if one has to be cut it is `b`.
    if (a.w < b.w) std::swap(a, b);
    if (!(a.w > kNearest)) return;
    // Moves `b` to where w is `kNearest`. With w of 3 and -1 that is about three quarters of the
    // way from `a`, and the divisor is above zero as `a.w` is the greater.
    if (b.w < kNearest) b = a + (b - a) * ((a.w - kNearest) / (a.w - b.w));
    add_line(on_screen(a), on_screen(b), color);
}

void Overlay::triangle_in_world(Vector3 a, Vector3 b, Vector3 c, Color color) {
    const auto view = main_view();
    if (!view) return;
    const Vector4 corners[]{*view * Vector4(a, 1), *view * Vector4(b, 1), *view * Vector4(c, 1)};
    for (const Vector4& corner : corners) {
        if (!(corner.w > kNearest)) return;
    }
    const Vector2 last = on_screen(corners[2]);
    // The last corner comes twice, so the quad's second triangle has no area.
    state.picture.add_quad({on_screen(corners[0]), on_screen(corners[1]), last, last}, color);
}

void draw_overlays() {
    // Nulls are removed here, before the loop, as no index into the list is in use yet.
    std::erase(steps, nullptr);
    state.buttons.clear();
    state.taken.clear();
    if (steps.empty()) return state.press.reset();
    Steps::starts.run_starts();
    follow_press();
    // By index and up to the size at the start: a step may add others, which can move the vector's
    // memory, and those wait for the next frame.
    for (std::size_t i = 0, end = steps.size(); i < end; ++i) {
        OverlayStep* const step = steps[i];
        if (!step || !step->owner_->active()) continue;
        const std::size_t first = state.taken.size();
        const Vector2 aside = state.aside = step->aside_;
        try {
            step->draw_overlay();
        } catch (const std::exception& error) {
            StepList::report(*step->owner_, "draw_overlay", error);
        }
        // Looked up anew, as the step may have destroyed itself while it ran, and `step` would
        // then dangle.
        if (steps[i]) steps[i]->aside_ = room_aside(first, aside);
    }
    if (!state.picture.empty()) state.picture.draw(Overlay::font);
}

}  // namespace engine
