// `ModelMaterials`: the materials that were made for one model alone, and the shared ones whose
// place they take. Each copy ends here, at the latest when the model lets go of its object.
//
// Effects show theirs as a cover, on top of the model's own look. That can change beneath it, and
// returns once the cover is taken off.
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

    // The set that the model's one renderer has in place of its raw materials, if any.
    const std::optional<Materials>& current() const { return mCurrentMats; }
    // What a renderer shows when nothing covers it.
    Materials look(const engine::Renderer& renderer) const;

    // These two are false, and change nothing, when the first of the materials is missing.
    bool copy(engine::Renderer& renderer);  // its look, unless there is a current set
    bool restore(engine::Renderer& renderer);
    // Takes these over. What it had before and isn't among them ends.
    void install(engine::Renderer& renderer, Materials materials);
    void destroy_current();

    // Copies of its look, which show until they are taken off or the model gets another look. The
    // latest is on top. None when the first material is missing.
    Materials cover(engine::Renderer& renderer);
    void uncover(const Materials& cover);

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
    void set_look(engine::Renderer& renderer, Materials materials);
    void destroy_covers();

    engine::Ref<engine::Renderer> renderer_;  // whose raw materials were saved
    Materials mRawMats;
    std::optional<Materials> mCurrentMats;
    std::vector<Materials> covers_;  // the one that shows is the last
    Materials covered_;
    std::vector<Instanced> instanced_;
};

}  // namespace client
