// `MainStart`: the component of the first scene that sets the client going. When it is made, it
// puts the driver (`zClientProxy`) onto the object tagged "MainCamera".
//
// With `ForceUseDll` set in the scene, the driver comes out of a module of its own instead, which
// an update can replace (`logic_module.h`), and sits on this component's object.
#pragma once

#include "engine/scene/component.h"

namespace client {

class MainStart : public engine::Component {
public:
    bool ForceUseDll = false;

    void awake() override;

    static void describe(engine::Describe<MainStart>& c);

private:
    void StartLogic();
};

}  // namespace client
