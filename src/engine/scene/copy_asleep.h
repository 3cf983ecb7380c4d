// `copy_asleep`: a deep copy like `copy` (`scene_object.h`), which stands outside the scene until
// it is told to `enter_scene`.
#pragma once

namespace engine {

class SceneObject;

SceneObject* copy_asleep(const SceneObject* original);

}  // namespace engine
