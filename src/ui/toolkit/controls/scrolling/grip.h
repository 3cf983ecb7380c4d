// `Grip`: of several fingers on one thing, the first holds it until it lifts. What the others do
// meanwhile isn't for that thing, and a late one has to press anew.
//
// A script may press it too, while no finger holds it. It then holds until the script lets go, or a
// finger takes over.
#pragma once

#include <memory>

namespace client {

// Each call is for `UICamera::currentTouch`. Without one, or when that finger has lifted, as in a
// click, it is the script's own.
class Grip {
public:
    bool press(bool pressed);  // whether that is its press, or its release
    bool holds() const;
    bool is_held() const;  // by a script, or a finger that is still down on something

private:
    bool is_in_a_finger() const;

    std::weak_ptr<void> holder_;  // a `UICamera::MouseOrTouch`
    bool by_script_ = false;
};

}  // namespace client
