/*
 * Searches, messages and clearing for the whole scene, all working from one shared list of root
 * transforms. Searches by name and tag go depth first and pass over inactive branches, while
 * gathering components and passing on messages is left to each root's `SceneObject`. Clearing
 * takes two rounds, so that every leaving root has been told of its end before the first one is
 * destroyed.
 */
#include "engine/scene/scene.h"

#include <algorithm>
#include <iterator>

#include "engine/object/describe.h"
#include "engine/reset.h"
#include "engine/scene/snapshot.h"

namespace engine {
namespace {

const Reset reset{Scene::name};

// The first active object, from the roots down, that `fits`.
template <typename Fits>
SceneObject* first_active(const std::vector<Transform*>& list, const Fits& fits) {
    for (Transform* transform : list) {
        SceneObject& object = transform->object();
        // Nothing below an inactive object is active, so the whole branch can be passed over.
        if (!object.active()) continue;
        if (fits(object)) return &object;
        if (SceneObject* found = first_active(transform->children(), fits)) return found;
    }
    return nullptr;
}

}  // namespace

std::vector<Transform*>& Scene::roots_ = *new std::vector<Transform*>;

SceneObject* Scene::find(std::string_view name) {
    const bool at_root = name.starts_with('/');
    if (at_root) name.remove_prefix(1);
    const std::size_t slash = name.find('/');
    const std::string_view first = name.substr(0, slash);
    SceneObject* result = nullptr;
    // The search matches the head of the path, but the answer is its end, which therefore goes out
    // through `result`. For "room/lamp", `first` is "room" and "lamp" is looked up below it; a
    // room without an active lamp is refused, and the search goes on to the next room.
    first_active(roots_, [&](SceneObject& object) {
        if (object.name() != first || (at_root && object.transform().parent())) return false;
        Transform* found = &object.transform();
        if (slash != std::string_view::npos) found = found->find(name.substr(slash + 1));
        if (!found || !found->object().active()) return false;
        result = &found->object();
        return true;
    });
    return result;
}

SceneObject* Scene::find_with_tag(std::string_view tag) {
    return first_active(roots_, [&](SceneObject& object) { return object.tag() == tag; });
}

std::vector<Component*> Scene::components(const ClassInfo& type, bool inactive) {
    std::vector<Component*> found;
    for (Transform* root : roots_) {
        // `collect_below` doesn't test the object it starts with, so the root's switch is checked
        // here.
        if (inactive || root->object().active()) {
            root->object().collect_below(type, inactive, found);
        }
    }
    return found;
}

void Scene::send_message(std::string_view name, const Value& argument) {
    // A handler may add or remove roots during the walk.
    for (Transform* root : Snapshot(roots_)) root->object().broadcast_message(name, argument);
}

void Scene::clear() {
    std::vector<Transform*> leaving;
    std::copy_if(roots_.begin(), roots_.end(), std::back_inserter(leaving),
                 [](const Transform* root) { return !root->object().kept_; });
    for (Transform* root : leaving) root->object().take_leave();
    // The last first: lists are shortest at their end.
    for (auto root = leaving.rbegin(); root != leaving.rend(); ++root) {
        destroy_now(&(*root)->object());
    }
}

void Scene::describe(Describe<Scene>& c) {
    c.property<[] { return name; }>("name").function<[] {
        std::vector<SceneObject*> objects;
        for (Transform* root : roots_) objects.push_back(&root->object());
        return objects;
    }>("Roots");
}

}  // namespace engine
