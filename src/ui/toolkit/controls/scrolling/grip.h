// `Grip`: of several fingers on one thing, the first holds it until it lifts. What the others do
// meanwhile isn't for that thing, and a late one has to press anew.
#pragma once

#include <memory>

namespace client {

// Each call is for `UICamera::currentTouch`; scripts may do without one.
class Grip {
public:
    bool press(bool pressed);  // whether that is its press, or its release
    bool holds() const;
    bool is_held() const;  // by any finger that is still down on something

private:
    std::weak_ptr<void> holder_;  // a `UICamera::MouseOrTouch`
};

}  // namespace client
