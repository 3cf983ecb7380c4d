/*
 * Gathers the triangles of mesh colliders in world space and sorts them into a binary tree of
 * boxes for the decal search. `Build` collects vertices and indices, `with_tree` runs
 * `TreeBuilder` over them, and the result replaces `data_` as a whole. A stored tree comes in
 * through `read_value` instead and must pass `check`, because the search indexes into it without
 * tests of its own. Either way children stand before their parent.
 */
#include "effects/shadow/mesh_tree.h"

#include <algorithm>
#include <array>

#include "effects/shadow/mesh_tree_search.h"
#include "engine/box.h"
#include "engine/graphics/meshes/mesh.h"
#include "engine/object/describe.h"
#include "engine/physics/collider.h"
#include "engine/scene/transform.h"

namespace client {
namespace {

using engine::Bounds;
using engine::ContentError;
using engine::Vector3;
using TreeNode = MeshTreeData::TreeNode;

class TreeBuilder {
public:
    explicit TreeBuilder(MeshTreeData& data) : nodes_(data.m_treeNodes) {
        std::vector<int> all;
        for (std::size_t first = 0; first < data.m_indices.size(); first += 3) {
            engine::Extent box;
            for (int index : std::span(data.m_indices).subspan(first, 3)) {
                box.add(data.m_vertices[std::size_t(index)]);
            }
            boxes_.push_back(box.bounds());
            all.push_back(int(first));
        }
        nodes_.clear();
        // The root is made before it is pushed, because `node_of` pushes all nodes below it; so it
        // ends up last, where the search starts. With no triangles it is still made, as a leaf
        // with an empty list.
        TreeNode root = node_of(all, data.m_bounds);
        nodes_.push_back(std::move(root));
    }

private:
    const Bounds& box_of(int triangle) const { return boxes_[std::size_t(triangle / 3)]; }

    Bounds around(std::span<const int> triangles) const {
        engine::Extent all;
        for (int triangle : triangles) all.add(box_of(triangle));
        return all.bounds();
    }

    // Brings those before the box's middle to the front, on the longest axis that parts them.
    // Gives their number, or 0 when no axis does.
    std::size_t divide(std::span<int> triangles, const Bounds& box) const {
        std::array axes{0, 1, 2};
        std::ranges::stable_sort(axes, std::greater(), [&](int axis) { return box.extents[axis]; });
        for (int axis : axes) {
            const auto second = std::ranges::stable_partition(triangles, [&](int triangle) {
                // A centre right on the middle goes to the second part. If all fall on one side,
                // the next axis is tried. An accepted split has two non-empty parts, each smaller
                // than the whole, so the recursion ends.
                return box_of(triangle).center[axis] < box.center[axis];
            });
            const std::size_t first = triangles.size() - second.size();
            if (first > 0 && !second.empty()) return first;
        }
        return 0;
    }

    TreeNode node_of(std::span<int> triangles, const Bounds& box) {
        TreeNode node{box, -1, {}};
        // 10 triangles are listed here and divided further, so a search can take the list at once
        // when the box is wholly inside, and go down when it isn't. With 20, only nodes below list
        // them, unless no axis parts them: then they stay in one large leaf.
        const bool small = triangles.size() <= MeshTreeData::LEAFNODE_TRIANGLE_COUNT;
        if (small) node.m_triangles.assign(triangles.begin(), triangles.end());
        const std::size_t count = triangles.size() > 2 ? divide(triangles, box) : 0;
        if (count == 0) {
            if (!small) node.m_triangles.assign(triangles.begin(), triangles.end());
            return node;
        }
        // Both halves are finished first, and each pushes its own descendants, so the place for
        // the pair is known only afterwards. Three triangles split into 1 and 2 put the leaves at
        // 0 and 1, give `m_childIndex` 0, and the root lands at 2.
        TreeNode first = node_of(triangles.first(count), around(triangles.first(count)));
        TreeNode second = node_of(triangles.subspan(count), around(triangles.subspan(count)));
        node.m_childIndex = int(nodes_.size());
        nodes_.push_back(std::move(first));
        nodes_.push_back(std::move(second));
        return node;
    }

    std::vector<TreeNode>& nodes_;
    std::vector<Bounds> boxes_;
};

MeshTreeData with_tree(MeshTreeData data) {
    const TreeBuilder builder(data);
    return data;
}

void check(const MeshTreeData& data) {
    const auto require = [](bool holds, const char* otherwise) {
        if (!holds) throw ContentError(otherwise);
    };
    // A negative index turns into a huge unsigned one, so this one comparison rejects both ends.
    const auto below = [](int index, std::size_t end) { return std::size_t(index) < end; };
    require(data.m_uvs.size() == data.m_vertices.size(), "vertices and coordinates don't match");
    require(data.m_indices.size() % 3 == 0, "the last triangle isn't whole");
    for (int index : data.m_indices) {
        require(below(index, data.m_vertices.size()), "a triangle names no vertex");
    }

    // With one parent each, which stands behind it, no walk meets a node twice.
    std::vector<bool> has_parent(data.m_treeNodes.size());
    for (std::size_t place = 0; const TreeNode& node : data.m_treeNodes) {
        for (int first : node.m_triangles) {
            // A multiple of 3 below a size that is itself a multiple of 3 leaves room for the
            // triangle's other two corners.
            require(below(first, data.m_indices.size()) && first % 3 == 0,
                    "a node names no triangle");
        }
        if (node.m_childIndex != -1) {
            const auto child = std::size_t(node.m_childIndex);
            require(
                child < place && child + 1 < place && !has_parent[child] && !has_parent[child + 1],
                "the nodes make no tree");
            has_parent[child] = has_parent[child + 1] = true;
        }
        ++place;
    }
}

}  // namespace

MeshTree::Shared::Shared(MeshTreeData data)
    : shared_ptr(std::make_shared<MeshTreeData>(std::move(data))) {}

void write_value(engine::Json& out, const MeshTree::Shared& data, const engine::References& refs) {
    engine::write_record(out, data.get(), engine::class_of<MeshTreeData>(), refs);
}

void read_value(const engine::Json& in, MeshTree::Shared& data, const engine::References& refs) {
    MeshTreeData read;
    engine::read_record(in, &read, engine::class_of<MeshTreeData>(), refs);
    // Checked before it is handed on: when `check` throws, `data` still holds what it had.
    check(read);
    data = MeshTree::Shared(std::move(read));
}

void MeshTree::Build(std::span<const engine::MeshCollider* const> colliders) {
    MeshTreeData data;
    engine::Extent all;
    for (const engine::MeshCollider* collider : colliders) {
        const engine::Mesh* const mesh = collider ? collider->mesh() : nullptr;
        if (!mesh || mesh->sub_meshes().empty()) continue;
        const engine::Mesh::SubMesh& part = mesh->sub_meshes().front();
        if (part.highest >= mesh->positions().size()) continue;

        // Taken before this mesh's vertices are added, as its indices count from 0: with 100
        // vertices already there, index 2 becomes 102.
        const std::size_t base = data.m_vertices.size();
        // Dropping an unfinished last triangle keeps the count a multiple of 3, which
        // `TreeBuilder` relies on: of 8 indices, 6 are used.
        for (std::uint32_t index : std::span(part.indices).first(part.indices.size() / 3 * 3)) {
            data.m_indices.push_back(int(base + index));
        }
        for (const Vector3& position : mesh->positions()) {
            // Lifted after the change to world space, so the offset doesn't depend on the
            // collider's turn or scale.
            all.add(data.m_vertices.emplace_back(collider->transform().point_to_world(position) +
                                                 engine::kUp * m_fixedOffset));
        }
    }
    data.m_normals.assign(data.m_vertices.size(), engine::kUp);
    data.m_uvs.assign(data.m_vertices.size(), {0, 0});
    data.m_bounds = all.bounds();
    data_ = Shared(with_tree(std::move(data)));
}

void MeshTree::Build() { data_ = Shared(with_tree(*data_)); }

void MeshTree::Search(MeshTreeSearch& search) const { search.Search(*data_); }

void MeshTreeData::TreeNode::describe(engine::Describe<TreeNode>& c) {
    c.stored<&TreeNode::m_bounds>("m_bounds")
        .stored<&TreeNode::m_childIndex>("m_childIndex")
        .stored<&TreeNode::m_triangles>("m_triangles");
}

void MeshTreeData::describe(engine::Describe<MeshTreeData>& c) {
    c.stored<&MeshTreeData::m_vertices>("m_vertices")
        .stored<&MeshTreeData::m_normals>("m_normals")
        .stored<&MeshTreeData::m_uvs>("m_uvs")
        .stored<&MeshTreeData::m_indices>("m_indices")
        .stored<&MeshTreeData::m_bounds>("m_bounds")
        .stored<&MeshTreeData::m_treeNodes>("m_treeNodes");
}

void MeshTree::describe(engine::Describe<MeshTree>& c) {
    c.base<Asset>()
        .stored<&MeshTree::m_fixedOffset>("m_fixedOffset")
        .stored<&MeshTree::data_>("tree");
}

}  // namespace client
