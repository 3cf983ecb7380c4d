// What the older anchors and stretches go by.
#pragma once

#include <optional>

#include "ui/toolkit/ui_types.h"

namespace client {

// The corners of the container's widget, else of its panel's region, else of all widgets below it;
// without a container, of the camera's view. In the space of the framed one's parent.
std::optional<Corners> container_frame(SceneObject* container, Camera* camera,
                                       const Transform& framed);

}  // namespace client
