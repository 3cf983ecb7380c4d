// `UIToggledObjects` and `UIToggledComponents`: switch things with the toggle on their object, as
// tabs do with their pages. Those of `activate` are on while it is, those of `deactivate` while it
// isn't.
#pragma once

#include <vector>

#include "ui/toolkit/input/event_delegate.h"
#include "ui/toolkit/ui_types.h"

namespace client {

template <typename Thing>
class Toggled : public engine::Component {
public:
    std::vector<Ref<Thing>> activate, deactivate;

    void Toggle();  // brings them in line with the toggle
    void awake() override;

protected:
    template <typename Kind>
    static void describe_lists(engine::Describe<Kind>& c);

private:
    // Older layouts have only one.
    Ref<Thing> target;
    bool inverse = false;
};

extern template class Toggled<SceneObject>;
extern template class Toggled<engine::Component>;

class UIToggledObjects : public Toggled<SceneObject> {
public:
    static void describe(engine::Describe<UIToggledObjects>& c);
};

class UIToggledComponents : public Toggled<engine::Component> {
public:
    static void describe(engine::Describe<UIToggledComponents>& c);
};

}  // namespace client
