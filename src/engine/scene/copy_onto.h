// `copy_onto`: gives an object copies of all that another has, its tag, its components and its
// children, like `copy` (`scene_object.h`). What the object has already stays, and so do its name,
// layer, switch and pose: whoever holds it holds the copy from then on.
#pragma once

namespace engine {

class SceneObject;

void copy_onto(SceneObject& object, const SceneObject& original);

}  // namespace engine
