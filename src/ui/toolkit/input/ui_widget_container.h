// `UIWidgetContainer`: the base of the controls that are made of widgets. It only marks them.
#pragma once

#include "engine/scene/component.h"

namespace client {

class UIWidgetContainer : public engine::Component {
public:
    static void describe(engine::Describe<UIWidgetContainer>& c);
};

}  // namespace client
