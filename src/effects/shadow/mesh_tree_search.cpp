/*
 * Finds the triangles of a box tree that lie within a set of slabs and face a projection, and
 * writes them into one indexed mesh. `find_nodes` parts the node lists into those wholly inside
 * and those across a side; the latter go through `ScissorTriangle` before `Finalize`, which needs
 * the number of cut corners to choose and size its buffer. The lists are views into the tree's
 * nodes, so the tree must live through the search; for a worker, `AsyncStart` keeps a shared hold
 * on it.
 */
#include "effects/shadow/mesh_tree_search.h"

#include <array>
#include <bit>

#include "effects/shadow/mesh_tree.h"

namespace client {
namespace {

float distance_to(const engine::Plane& plane, engine::Vector3 point) {
    return glm::dot(plane.normal, point) + plane.distance;
}

template <typename T>
void grow(std::vector<T>& buffer, std::size_t size) {
    if (buffer.size() < size) buffer.resize(size, T(0));
}

}  // namespace

void MeshTreeSearch::SetProjectionDir(Vector3 direction, Vector3 position) {
    projectionDir = direction;
    projectionPos = position;
}

void MeshTreeSearch::Search(const MeshTreeData& tree) {
    triangleList.clear();
    triangleListToScissor.clear();
    cut_corners_.clear();
    scissoredTriangleVertexCounts.clear();
    extent_ = {};

    find_nodes(tree);
    each_front_face(tree, triangleListToScissor, [&](const auto& face) { ScissorTriangle(face); });
    Finalize(tree);
}

// `margin` is below 0 for a box that crosses a side of a slab.
bool MeshTreeSearch::IsInView(const engine::Bounds& box, float& margin) const {
    for (std::size_t i = 0; i < m_clipPlanes.clipPlaneCount(); ++i) {
        const engine::Plane& plane = m_clipPlanes.clipPlanes[i];
        const float width = m_clipPlanes.maxDistance[i];
        const float middle = distance_to(plane, box.center);
        // Half the box's width along the normal. With a `middle` of 5, a `reach` of 2 and a slab 6
        // wide, the box spans 3 to 7: it isn't outside, but 6 - 7 makes the margin -1.
        const float reach = glm::dot(box.extents, glm::abs(plane.normal));
        if (middle + reach < 0 || width < middle - reach) return false;
        margin = std::min({margin, middle - reach, width - (middle + reach)});
    }
    return true;
}

// Not recursive: a stored tree may have any depth.
void MeshTreeSearch::find_nodes(const MeshTreeData& tree) {
    if (!tree.m_treeNodes.empty()) nodes_to_visit_.push_back(tree.m_treeNodes.size() - 1);
    // The nodes from this place of the stack on lie below one that is wholly inside.
    constexpr std::size_t kNone = ~std::size_t{0};
    std::size_t inside_from = kNone;
    while (!nodes_to_visit_.empty()) {
        const MeshTreeData::TreeNode& node = tree.m_treeNodes[nodes_to_visit_.back()];
        nodes_to_visit_.pop_back();
        float margin = 0;
        if (nodes_to_visit_.size() < inside_from) {
            if (!IsInView(node.m_bounds, margin)) {
                inside_from = kNone;
                continue;
            }
            // Children pushed next land at this place or above and skip the test with a margin of
            // 0. With one node left on the stack the value is 1: the children at places 1 and 2 go
            // untested, and the node at 0 is tested again.
            inside_from = margin < 0 ? kNone : nodes_to_visit_.size();
        }
        // Either the children or the node's own list is taken, never both, so no triangle comes
        // twice.
        if (node.m_childIndex >= 0 && (margin < 0 || node.m_triangles.empty())) {
            nodes_to_visit_.push_back(std::size_t(node.m_childIndex) + 1);
            nodes_to_visit_.push_back(std::size_t(node.m_childIndex));
        } else if (margin < 0) {
            triangleListToScissor.emplace_back(node.m_triangles);
        } else if (!node.m_triangles.empty()) {
            triangleList.emplace_back(node.m_triangles);
            extent_.add(node.m_bounds);
        }
    }
}

template <typename Visit>
void MeshTreeSearch::each_front_face(const MeshTreeData& tree, const Lists& lists,
                                     Visit visit) const {
    const auto corner = [&](int place) {
        const auto vertex = std::size_t(tree.m_indices[std::size_t(place)]);
        return Corner{tree.m_vertices[vertex], tree.m_uvs[vertex]};
    };
    for (const std::span<const int> list : lists) {
        for (const int first : list) {
            const std::array face{corner(first), corner(first + 1), corner(first + 2)};
            const Vector3 a = face[0].position;
            const Vector3 normal = glm::cross(face[1].position - a, face[2].position - a);
            // Only the signs matter, so the normal needs no unit length. Either test is enough:
            // the face looks against the direction, or towards the position. A triangle without
            // area has a zero normal, passes neither and drops out.
            if (glm::dot(normal, projectionDir) < 0 || glm::dot(normal, a - projectionPos) < 0) {
                visit(face);
            }
        }
    }
}

void MeshTreeSearch::ScissorTriangle(std::span<const Corner> triangle) {
    polygon_.assign(triangle.begin(), triangle.end());
    const std::size_t planes = std::min(std::size_t(std::max(m_clipPlanes.scissorPlaneCount, 0)),
                                        m_clipPlanes.clipPlaneCount());
    for (std::size_t i = 0; i < planes; ++i) {
        const engine::Plane& plane = m_clipPlanes.clipPlanes[i];
        const float width = m_clipPlanes.maxDistance[i];
        clipped_.clear();
        for (std::size_t k = 0; k < polygon_.size(); ++k) {
            const Corner& from = polygon_[k];
            const Corner& to = polygon_[k + 1 < polygon_.size() ? k + 1 : 0];
            const float here = distance_to(plane, from.position);
            const float there = distance_to(plane, to.position);
            const auto cross_at = [&](float side) {
                // A crossing means that `here` and `there` lie on different sides, so they differ
                // and the divisor isn't 0.
                const float share = (side - here) / (there - here);
                clipped_.push_back(
                    {glm::mix(from.position, to.position, share), glm::mix(from.uv, to.uv, share)});
            };
            if (here > 0 && here < width) clipped_.push_back(from);
            const bool low = (here > 0) != (there > 0), high = (here < width) != (there < width);
            // Crossings must follow the edge's own direction, or the polygon would fold over
            // itself. In a slab 10 wide, an edge from -5 to 15 gives the low side at 0.25, then
            // the high one at 0.75; from 15 to -5 the high one comes first.
            if (low && here < there) cross_at(0);
            if (high) cross_at(width);
            if (low && here > there) cross_at(0);
        }
        // Nothing with an area is left. So each recorded polygon has at least 3 corners, which
        // `Finalize` relies on when it takes 2 from each.
        if (clipped_.size() < 3) return;
        polygon_.swap(clipped_);
    }
    for (const Corner& corner : polygon_) extent_.add(corner.position);
    cut_corners_.insert(cut_corners_.end(), polygon_.begin(), polygon_.end());
    scissoredTriangleVertexCounts.push_back(polygon_.size());
}

int MeshTreeSearch::GetResultBufferIndex(std::size_t vertexCount) {
    // Classes double below 1024 vertices and then go in steps of 1024: 3 gives 0, 300 gives 7,
    // 1023 gives 8, 1024 gives 9 and 5000 gives 12.
    return vertexCount < 1024 ? int(std::bit_width(vertexCount / 4)) : 8 + int(vertexCount / 1024);
}

void MeshTreeSearch::Finalize(const MeshTreeData& tree) {
    std::size_t whole = 0;
    for (const std::span<const int> list : triangleList) whole += list.size();
    const std::size_t vertices = 3 * whole + cut_corners_.size();
    // A fan over n corners has n - 2 triangles: polygons of 5 and 3 corners give 8 - 4 = 4.
    const std::size_t cut = cut_corners_.size() - 2 * scissoredTriangleVertexCounts.size();
    ResultBuffer& result = *(result_ = &resultBuffer[GetResultBufferIndex(vertices)]);
    grow(result.vertices, vertices);
    grow(result.uvs, vertices);
    grow(result.indices, 3 * (whole + cut));

    int next = 0;
    auto index = result.indices.begin();
    const auto write_fan = [&](std::span<const Corner> polygon) {
        const int first = next;
        for (const Corner& corner : polygon) {
            result.vertices[std::size_t(next)] = corner.position;
            result.uvs[std::size_t(next)] = corner.uv;
            // Corners 10 to 13 give the triangles 10, 11, 12 and 10, 12, 13.
            if (next >= first + 2) *index++ = first, *index++ = next - 1, *index++ = next;
            ++next;
        }
    };
    each_front_face(tree, triangleList, write_fan);
    for (std::span<const Corner> left = cut_corners_; auto count : scissoredTriangleVertexCounts) {
        write_fan(left.first(count));
        left = left.subspan(count);
    }
    // Whole triangles that face away were counted but not written, and the buffer may still hold
    // indices of an earlier search. Naming one vertex three times leaves no area; `max` gives 0
    // when nothing was written.
    std::fill(index, result.indices.end(), std::max(next - 1, 0));
}

// ---- On a worker ----

void MeshTreeSearch::AsyncStart(const MeshTree& tree) {
    const std::lock_guard lock(mutex_);
    meshTree = tree.data();
    stage_ = Stage::kStarted;
}

void MeshTreeSearch::Search() {
    // Moved out, so the hold on the data ends with the search, before the stage is told.
    if (const auto tree = std::move(meshTree)) Search(*tree);
    // Told under the lock: whoever waits may end this object as soon as it can go on.
    const std::lock_guard lock(mutex_);
    stage_ = Stage::kDone;
    done_.notify_all();
}

void MeshTreeSearch::Wait() {
    std::unique_lock lock(mutex_);
    // The condition also covers a search that ended before the wait began, and wake-ups without
    // cause.
    done_.wait(lock, [this] { return stage_ != Stage::kStarted; });
}

bool MeshTreeSearch::IsDone() {
    const std::lock_guard lock(mutex_);
    return stage_ == Stage::kDone;
}

}  // namespace client
