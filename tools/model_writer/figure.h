// `Figure`: an artist's file as the client wants a model. It faces -x; "Bip_Root" stands above all
// its nodes, and no two of these have one name, since parts find their bones by name.
//
// Whatever the file lacks of what is asked throws `std::runtime_error`, which says what it has.
#pragma once

#include "engine/content/gltf/document.h"
#include "tools/model_writer/model_recipe.h"

namespace tools {

class Figure {
public:
    // One sub-mesh in the model's space, with the bones that it uses and no others. A mesh that the
    // file hangs below a node, without a skin, has that node as its one bone.
    struct Part {
        engine::MeshData mesh;
        std::vector<int> bones;  // nodes; none in a prop
        engine::gltf::Surface surface;
    };

    Figure(engine::gltf::Document document, float yaw, float scale);

    const engine::gltf::Document& document() const { return document_; }
    int root() const { return int(document_.nodes.size()) - 1; }
    bool is_prop() const { return document_.skins.empty() && document_.clips.empty(); }

    // Whether a skeleton needs the node: those that only hold a skinned mesh move nothing.
    bool is_bone(int node) const;

    Part part(const ModelRecipe::Part& wanted) const;
    const engine::gltf::Clip& clip(const std::string& name) const;

private:
    int node_of_mesh(const std::string& name) const;

    engine::gltf::Document document_;
};

}  // namespace tools
