// `UIKeyBinding`: a key that presses and clicks its object, selects it when released, or both.
//
// Keys that go down while an input field has the focus are the field's. A press always gets its
// release, also when the modifier is let go first.
#pragma once

#include "engine/application/input.h"
#include "engine/scene/component.h"

namespace client {

class UIKeyBinding : public engine::Component {
public:
    enum class Action { PressAndClick, Select, All };
    enum class Modifier { Any, Shift, Control, Alt, None };

    static bool IsBound(engine::Key key);  // by an enabled one

    engine::Key keyCode = engine::Key::kNone;
    Modifier modifier = Modifier::Any;
    Action action = Action::PressAndClick;

    void enable() override;
    void update() override;
    void disable() override;

    static void describe(engine::Describe<UIKeyBinding>& c);

private:
    bool modifier_fits() const;
    void release(bool counts);

    bool pressed_ = false;
    bool typing_ = false;  // in the last frame: the key that ends it may have been read already
};

}  // namespace client
