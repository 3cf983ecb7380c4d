/*
 * Keeps a flag for each control of a table and changes it when the engine reports a press or
 * release. Callers read the flags from the shared instance, which is made when first asked for.
 */
#include "platform/input/input_ctrl.h"

#include "engine/application/input.h"
#include "engine/object/describe.h"
#include "engine/reset.h"
#include "engine/scene/scene_object.h"

namespace client {
namespace {

using engine::Input, engine::Key;

// Pairs a key with the flag it drives, so a further control needs just a field and a row here.
constexpr std::pair<Key, bool InputCtrl::*> kControls[] = {
    {Key(int(Key::kMouse0) + 1), &InputCtrl::mouse_button_down1},
    {Key('w'), &InputCtrl::KeyPress_W},
    {Key('s'), &InputCtrl::KeyPress_S},
    {Key('a'), &InputCtrl::KeyPress_A},
    {Key('d'), &InputCtrl::KeyPress_D},
    {Key('q'), &InputCtrl::KeyPress_Q},
    {Key('e'), &InputCtrl::KeyPress_E}};

engine::Ref<InputCtrl> mInstance;
const engine::Reset reset{mInstance};

}  // namespace

InputCtrl* InputCtrl::GetInstance() {
    if (!mInstance) {
        engine::SceneObject* const home = engine::SceneObject::create("InputCtrl");
        home->keep_across_scenes();
        mInstance = home->add_component<InputCtrl>();
    }
    return mInstance.get();
}

void InputCtrl::start() { mInstance = this; }

void InputCtrl::update() {
    for (const auto& [key, held] : kControls) {
        // The flag takes the state the key has now, so a press and release within one frame leave
        // it as the key ended.
        if (Input::key_down(key) || Input::key_up(key)) this->*held = Input::key(key);
    }
}

void InputCtrl::describe(engine::Describe<InputCtrl>& c) { c.base<Component>(); }

}  // namespace client
