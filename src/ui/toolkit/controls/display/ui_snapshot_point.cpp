/*
 * Registers the picture's settings and thumbnail as stored fields, and uses none of them here.
 */
#include "ui/toolkit/controls/display/ui_snapshot_point.h"

#include "engine/graphics/textures/texture.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"

namespace client {

// The tag is set only at `start`; until then the object keeps the one it had.
void UISnapshotPoint::start() { object().set_tag("EditorOnly"); }

void UISnapshotPoint::describe(engine::Describe<UISnapshotPoint>& c) {
    c.base<Component>()
        .stored<&UISnapshotPoint::isOrthographic>("isOrthographic")
        .stored<&UISnapshotPoint::nearClip>("nearClip")
        .stored<&UISnapshotPoint::farClip>("farClip")
        .stored<&UISnapshotPoint::fieldOfView>("fieldOfView")
        .stored<&UISnapshotPoint::orthoSize>("orthoSize")
        .stored<&UISnapshotPoint::thumbnail>("thumbnail");
}

}  // namespace client
