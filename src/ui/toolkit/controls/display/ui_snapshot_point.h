// `UISnapshotPoint`: how an editor takes the picture of a layout. In the game it only tags its
// object "EditorOnly".
#pragma once

#include "engine/scene/component.h"
#include "ui/toolkit/ui_types.h"

namespace client {

class UISnapshotPoint : public engine::Component {
public:
    bool isOrthographic = true;
    float nearClip = -100, farClip = 100;
    int fieldOfView = 35;
    float orthoSize = 30;
    Ref<Texture> thumbnail;

    void start() override;

    static void describe(engine::Describe<UISnapshotPoint>& c);
};

}  // namespace client
