// `UIForwardEvents`: passes the chosen events of its object on to another one, as they are. An
// event that comes back around a ring of them ends there.
#pragma once

#include <string_view>

#include "engine/object/value.h"
#include "engine/scene/component.h"
#include "ui/toolkit/ui_types.h"

namespace client {

class UIForwardEvents : public engine::Component {
public:
    Ref<SceneObject> target;
    bool onHover = false, onPress = false, onClick = false, onDoubleClick = false, onSelect = false,
         onDrag = false, onDrop = false, onSubmit = false, onScroll = false;

    static void describe(engine::Describe<UIForwardEvents>& c);

private:
    template <std::size_t kIndex>
    void forward(const engine::Value& argument);

    unsigned under_way_ = 0;  // a bit for each kind of event
};

}  // namespace client
