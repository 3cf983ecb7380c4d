// `MeshTreeSearch`: finds the triangles of a `MeshTree` that face a projector inside its box, cuts
// them at the box's sides, and gives them as one mesh: a decal.
//
//     projector->GetClipPlanes(search.m_clipPlanes);
//     search.SetProjectionDir(projector->direction(), projector->position());
//     tree->Search(search);                               // here and now; or on a worker:
//
//     search.AsyncStart(*tree);
//     worker.run([&] { MeshTreeSearch::s_searchCallback(&search); });
//     search.Wait();
//
// From `AsyncStart` until it is done, only `Wait` and `IsDone` may be called. The worker sees plain
// data alone, so the tree may end or be built anew meanwhile.
//
// The results hold until the next search. They come from buffers that only grow, one for each class
// of size, so they may be longer than the decal: the triangles left over have no area. Once its
// buffers have grown, a search allocates nothing.
#pragma once

#include <condition_variable>
#include <map>
#include <memory>
#include <mutex>
#include <span>
#include <vector>

#include "effects/shadow/clip_planes.h"
#include "engine/box.h"

namespace client {

class MeshTree;
struct MeshTreeData;

class MeshTreeSearch {
public:
    using Vector3 = engine::Vector3;

    ClipPlanes m_clipPlanes;
    void SetProjectionDir(Vector3 direction, Vector3 position);

    void Search(const MeshTreeData& tree);

    void AsyncStart(const MeshTree& tree);  // main thread; it starts no other
    void Search();                          // any thread
    static void s_searchCallback(MeshTreeSearch* search) { search->Search(); }
    void Wait();    // at once when none was started
    bool IsDone();  // false then

    std::span<const Vector3> vertices() const { return result_->vertices; }  // in the world
    std::span<const engine::Vector2> uvs() const { return result_->uvs; }
    std::span<const int> triangles() const { return result_->indices; }
    engine::Bounds bounds() const { return extent_.bounds(); }

    static int GetResultBufferIndex(std::size_t vertexCount);

private:
    struct Corner {
        Vector3 position;
        engine::Vector2 uv;
    };
    struct ResultBuffer {
        std::vector<Vector3> vertices;
        std::vector<engine::Vector2> uvs;
        std::vector<int> indices;
    };
    using Lists = std::vector<std::span<const int>>;

    void find_nodes(const MeshTreeData& tree);
    bool IsInView(const engine::Bounds& box, float& margin) const;
    template <typename Visit>
    void each_front_face(const MeshTreeData& tree, const Lists& lists, Visit visit) const;
    void ScissorTriangle(std::span<const Corner> triangle);
    void Finalize(const MeshTreeData& tree);

    Vector3 projectionDir{0}, projectionPos{0};

    Lists triangleList, triangleListToScissor;  // wholly inside; across a side
    std::vector<std::size_t> nodes_to_visit_;
    std::vector<Corner> polygon_, clipped_;
    std::vector<Corner> cut_corners_;  // of one cut polygon after the other
    std::vector<std::size_t> scissoredTriangleVertexCounts;

    std::map<int, ResultBuffer> resultBuffer;
    ResultBuffer* result_ = &resultBuffer[0];
    engine::Extent extent_;

    enum class Stage { kNever, kStarted, kDone };
    std::shared_ptr<const MeshTreeData> meshTree;
    std::mutex mutex_;
    std::condition_variable done_;
    Stage stage_ = Stage::kNever;
};

}  // namespace client
