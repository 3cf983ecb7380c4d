// What several kinds of tween look for on their object.
#pragma once

#include <optional>

#include "engine/scene/scene_object.h"
#include "ui/toolkit/ui_types.h"

namespace engine {
class Light;
class SpriteRenderer;
}  // namespace engine

namespace client {

// The object's component of that type, which is kept once it is found.
template <typename T>
T* kept_component(Ref<T>& kept, const engine::Component& beside) {
    if (!kept) kept = beside.object().component<T>();
    return kept.get();
}

// What alpha and colour tweens tint. The first that there is counts: the object's own component of
// a type of the UI, its sprite renderer, its renderer's material, for colours its light, one of
// that type below it. A light is off while it is black.
class TintTarget {
public:
    // Searches the first time only. Null when something else is tinted, or nothing.
    engine::Component* find(SceneObject& object, const engine::ClassInfo& type,
                            bool or_light = false);

    // Of the renderer, the material or the light, after `find`.
    std::optional<Color> color() const;
    void set_color(Color color);

private:
    bool searched_ = false;
    Ref<engine::Component> in_ui_;
    Ref<engine::SpriteRenderer> sprite_;
    Ref<Material> material_;
    Ref<engine::Light> light_;
};

}  // namespace client
