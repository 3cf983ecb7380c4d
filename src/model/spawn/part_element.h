// `PartElement`: what a skinned spawner has loaded of one part. `PartList`: the parts of one model,
// by name, in the order in which they are combined. Neither owns an asset.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/graphics/shading/material.h"
#include "model/spawn/mesh_holder.h"

namespace engine {
class Mesh;
}

namespace client {

struct PartElement {
    std::string partName;
    engine::Ref<MeshHolder> meshHolder = {};
    engine::Ref<engine::Material> material = {};

    // That of the holder's skinned renderer. Throws when there is none.
    engine::Mesh& mesh() const;
};

class PartList {
public:
    // A new one takes the place of the one that was removed last.
    PartElement& add(const std::string& name);  // or finds it
    PartElement* find(std::string_view name);
    void remove(std::string_view name);

    std::vector<const PartElement*> in_order() const;

private:
    std::vector<std::optional<PartElement>> places_;
    std::vector<std::size_t> free_;
};

}  // namespace client
