// `FracturedObject`: breaks the closed mesh of the `MeshFilter` beside it into chunks.
//
//     crystal->chunk_count = 24;
//     if (crystal->fracture(true)) for (FracturedChunk* chunk : crystal->chunks())
//     throw_away(chunk);
//
// A chunk is an object with the source's layer and materials and a mesh of its own, which ends with
// it. Its pivot is its centre of mass. The surface keeps its normals, colours and first
// coordinates; cut faces are flat, and have the first material. Nothing moves the chunks but their
// user, and they outlive the source.
#pragma once

#include <vector>

#include "engine/math.h"
#include "engine/scene/component.h"

namespace engine {

class Mesh;

class FracturedChunk : public Component {
public:
    // Both in the space of the source's mesh.
    float volume() const { return volume_; }
    Vector3 center() const { return center_; }

    static void describe(Describe<FracturedChunk>& c);

protected:
    void dismantle() override;

private:
    friend class FracturedObject;

    float volume_ = 0;
    Vector3 center_{0};
    Ref<Mesh> mesh_;
};

class FracturedObject : public Component {
public:
    enum class Pattern : int { kPlanes, kCells };
    static constexpr int kMostChunks = 1000;

    Pattern pattern = Pattern::kPlanes;
    int chunk_count = 8;  // more than `kMostChunks` count as those
    int seed = 0;

    // Makes the chunks, in place of those it made before. With `in_place` they stand beside the
    // source, fill its shape, and it is deactivated; else they fill it at the world's origin.
    // False, and nothing changes, without a count or a closed and readable mesh.
    bool fracture(bool in_place);

    std::vector<FracturedChunk*> chunks() const;  // those that are left

    static void describe(Describe<FracturedObject>& c);

private:
    FracturedChunk* make_chunk(Mesh* mesh, Vector3 center, bool in_place) const;

    std::vector<Ref<FracturedChunk>> chunks_;
};

}  // namespace engine
