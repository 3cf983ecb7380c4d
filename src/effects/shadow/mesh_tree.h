// `MeshTree`: the triangles of a scene's static meshes in a tree of boxes, for finding those that a
// decal lies on (`mesh_tree_search.h`).
//
//     tree->Build(colliders);         // while assets are prepared; it is stored as a data record
//     tree->Search(search);
//
// What was built or read never changes: building again makes new data, and a search that is under
// way keeps the old. A stored tree is checked as it is read, so searches can trust it.
#pragma once

#include <memory>
#include <span>
#include <vector>

#include "engine/content/asset.h"
#include "engine/math.h"
#include "engine/object/field_type.h"

namespace engine {
class MeshCollider;
}

namespace client {

class MeshTreeSearch;

// Plain data, for any thread.
struct MeshTreeData {
    struct TreeNode {
        engine::Bounds m_bounds;
        int m_childIndex = -1;  // the second child follows the first; both stand before it
        // Where each triangle begins in `m_indices`. Leaves list theirs, and so do nodes with at
        // most `LEAFNODE_TRIANGLE_COUNT`, although their children list them too.
        std::vector<int> m_triangles;

        static void describe(engine::Describe<TreeNode>& c);
    };
    static constexpr std::size_t LEAFNODE_TRIANGLE_COUNT = 16;

    std::vector<engine::Vector3> m_vertices, m_normals;  // in the world
    std::vector<engine::Vector2> m_uvs;
    std::vector<int> m_indices;
    engine::Bounds m_bounds;
    std::vector<TreeNode> m_treeNodes;  // the root is the last

    static void describe(engine::Describe<MeshTreeData>& c);
};

class MeshTree : public engine::Asset {
public:
    float m_fixedOffset = 0.001f;  // lifts every vertex, so that decals lie above their ground

    // From the first sub-mesh of each; those without a readable one are left out.
    void Build(std::span<const engine::MeshCollider* const> colliders);
    void Build();  // the tree anew, over the same triangles

    engine::Bounds bounds() const { return data_->m_bounds; }
    std::shared_ptr<const MeshTreeData> data() const { return data_; }  // never null

    void Search(MeshTreeSearch& search) const;  // on this thread

    static void describe(engine::Describe<MeshTree>& c);

private:
    struct Shared : std::shared_ptr<const MeshTreeData> {
        explicit Shared(MeshTreeData data = {});
    };
    friend void write_value(engine::Json& out, const Shared& data, const engine::References&);
    friend void read_value(const engine::Json& in, Shared& data, const engine::References&);

    Shared data_;
};

}  // namespace client
