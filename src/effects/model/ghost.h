// `Ghost`: one afterimage: a copy of a model's object that can only be seen. It has no effects,
// wings, colliders or scripts, and nothing on it moves. It owns its object and its materials.
#pragma once

#include <string_view>
#include <vector>

#include "engine/graphics/meshes/renderer.h"
#include "engine/scene/scene_object.h"

namespace client {

class ModelData;

class Ghost {
public:
    static Ghost of(ModelData& model);  // empty when the model has no copy to give
    Ghost twin() const;

    Ghost() = default;
    Ghost(Ghost&&) = default;
    Ghost& operator=(Ghost other);
    ~Ghost();

    explicit operator bool() const { return bool(object_); }
    engine::Transform& transform() const { return object_->transform(); }

    void pose(std::string_view animation, float normalized_time) const;
    void set_shown(bool shown) const;

    template <typename Visit>
    void each_material(Visit visit) const {
        for (const auto& material : materials_) {
            if (material) visit(*material);
        }
    }

private:
    explicit Ghost(engine::SceneObject& copy);

    engine::Ref<engine::SceneObject> object_;
    std::vector<engine::Ref<engine::Renderer>> renderers_;
    std::vector<engine::Ref<engine::Material>> materials_;
};

}  // namespace client
