/*
 * Offers `load_scene` and `load_scene_async` to scripts; a callback that is left out reaches the
 * latter as an empty function.
 */
#include "engine/content/scene_loader.h"

#include "engine/content/bundle.h"
#include "engine/object/describe.h"

namespace engine {

void SceneLoader::describe(Describe<SceneLoader>& c) {
    c.function<&load_scene>("Load", "name")
        .function<[](std::string name, std::optional<std::function<void(bool)>> then) {
            load_scene_async(std::move(name), then.value_or(nullptr));
        }>("LoadAsync", "name, ready");
}

}  // namespace engine
