// `UIButtonActivate`: a click on its object switches another one on or off.
#pragma once

#include "engine/scene/component.h"
#include "ui/toolkit/ui_types.h"

namespace client {

class UIButtonActivate : public engine::Component {
public:
    Ref<SceneObject> target;
    bool state = true;

    static void describe(engine::Describe<UIButtonActivate>& c);

private:
    void OnClick();
};

}  // namespace client
