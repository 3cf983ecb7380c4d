// `PlayerTest`: a `UiTest` with a player's fingers, mouse and keys. Each action runs the frames
// that it takes. Places are in the root's units from the middle of the screen, as those of `add`.
//
//     add_target<UIWidget>({100, 0})->object().add_component<UIDragObject>();
//     drag({100, 0}, {100, 200});
//     type("hello");
#pragma once

#include "engine/application/device.h"
#include "engine/application/input.h"
#include "tests/support/ui_fixture.h"

namespace client {

class PlayerTest : public UiTest {
public:
    using Input = engine::Input;
    using Key = engine::Key;
    using Phase = engine::TouchPhase;

    PlayerTest() { frames(2, 0.25); }  // a click right at the start counts as a double one

    // A widget with a collider of its size.
    template <typename T>
    T* add_target(Vector2 at = {0, 0}, const engine::Component* parent = nullptr) {
        T* const made = add<T>(parent, at);
        WDGTTools::AddWidgetCollider(&made->object());
        frame();
        return made;
    }

    void finger(Phase phase, Vector2 at, int number = 0, int taps = 1, float pressure = 1) {
        Input::touch(number, phase, on_screen(at), taps, pressure);
        frame();
    }
    void press(Vector2 at, int number = 0) { finger(Phase::kBegan, at, number); }
    void move(Vector2 to, int number = 0) { finger(Phase::kMoved, to, number); }
    void lift(Vector2 at, int number = 0) { finger(Phase::kEnded, at, number); }
    void tap(Vector2 at) { press(at), lift(at); }
    void drag(Vector2 from, Vector2 to, int steps = 4) {
        press(from);
        for (int step = 1; step <= steps; ++step) move(mix(from, to, float(step) / float(steps)));
        lift(to);
    }

    void point(Vector2 at) { Input::move_pointer(on_screen(at)), frame(); }
    void mouse(bool down, int button = 0) { Input::press_mouse(button, down), frame(); }
    void click(Vector2 at) { point(at), mouse(true), mouse(false); }
    void wheel(float by) { Input::turn_wheel("Mouse ScrollWheel", by), frame(); }

    void key(Key key, bool down) { Input::press(key, down), frame(); }
    void strike(Key which) { key(which, true), key(which, false); }
    void type(std::string_view text) { Input::type(text), frame(); }
    void compose(std::string_view text) { Input::compose(text), frame(); }

    static Vector2 on_screen(Vector2 at) {
        return at + Vector2(engine::Screen::width(), engine::Screen::height()) / 2.0f;
    }
};

}  // namespace client
