/*
 * Turns an object about the up axis once a frame: by a fixed step while the switch is on, and by
 * the sideways travel of a finger or the pointer while one is pressed. Both may add up in one
 * frame.
 */
#include "model/avatar/model_rotate_help.h"

#include "engine/application/input.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"

namespace client {

using engine::Input;

void ModelRotateHelp::SetRotateObject(engine::SceneObject* obj) { mRotateObj = obj; }

void ModelRotateHelp::update() {
    engine::Transform& target = mRotateObj ? mRotateObj->transform() : transform();
    if (mSwitch) target.rotate(engine::kUp, mRotateSpeed);

    const bool touched = !Input::touches().empty();
    if (!touched && !Input::mouse_button(0)) return;
    // The first touch goes before the pointer.
    const float x = touched ? Input::touches().front().position.x : Input::pointer().x;
    const float before = std::exchange(mLastMouseLocationX, x);
    // Moving from 300 to 310 turns by 300 - 310 = -10 degrees. With 0 as the earlier position,
    // this frame only records where the pointer is.
    if (before != 0 && before != x) target.rotate(engine::kUp, before - x);
}

void ModelRotateHelp::describe(engine::Describe<ModelRotateHelp>& c) {
    using Self = ModelRotateHelp;
    c.base<Component>()
        .stored<&Self::mRotateSpeed>("mRotateSpeed")
        .stored<&Self::mSwitch>("mSwitch")
        .stored<&Self::mRotateObj>("mRotateObj")
        .property<&Self::mRotateSpeed>("mRotateSpeed")
        .property<&Self::mSwitch>("mSwitch")
        .property<&Self::mRotateObj>("mRotateObj")
        .function<&Self::SetRotateSpeed>("SetRotateSpeed", "speed")
        .function<&Self::EnableRotate>("EnableRotate", "flag")
        .function<&Self::SetRotateObject>("SetRotateObject", "obj");
}

}  // namespace client
