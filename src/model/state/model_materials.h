// `ModelMaterials`: the materials that were made for one model alone, and the shared ones whose
// place they take. Each copy ends here, at the latest when the model lets go of its object.
#pragma once

#include <optional>
#include <vector>

#include "engine/object/ref.h"

namespace engine {
class Material;
class Renderer;
}  // namespace engine

namespace client {

class ModelMaterials {
public:
    using Materials = std::vector<engine::Ref<engine::Material>>;

    // The set that the model's one renderer shows in place of its raw materials, if any.
    const std::optional<Materials>& current() const { return mCurrentMats; }

    // These two are false, and change nothing, when the first of the materials is missing.
    bool copy(engine::Renderer& renderer);  // what it shows, unless there is a current set
    bool restore(engine::Renderer& renderer);
    // Takes these over. What it had before and isn't among them ends.
    void install(engine::Renderer& renderer, Materials materials);
    void destroy_current();

    // Of any renderer: materials that only it shows.
    Materials instances_of(engine::Renderer& renderer);

    // Every renderer gets back what it came with, and all is forgotten.
    void end();

private:
    struct Instanced {
        engine::Ref<engine::Renderer> renderer;
        engine::Ref<engine::Material> shared, own;
    };

    void save_raw(engine::Renderer& renderer);

    engine::Ref<engine::Renderer> renderer_;  // whose raw materials were saved
    Materials mRawMats;
    std::optional<Materials> mCurrentMats;
    std::vector<Instanced> instanced_;
};

}  // namespace client
