/*
 * Registers this folder's scene classes, together with boxed matrices and rectangles, through a
 * single call to the class registry.
 */
#include "engine/scene/classes.h"

#include "engine/lua/boxed.h"
#include "engine/object/describe.h"
#include "engine/scene/layers.h"
#include "engine/scene/scene.h"
#include "engine/scene/scene_object.h"

namespace engine {

void add_scene_classes() {
    Classes::add<Component, Layers, lua::Boxed<Matrix4x4>, lua::Boxed<Rect>, Scene, SceneObject,
                 Transform>();
}

}  // namespace engine
