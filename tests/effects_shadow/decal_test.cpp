// The search for the triangles under a decal.

#include <nlohmann/json.hpp>

#include "engine/content/bundle.h"
#include "tests/effects_shadow/hills.h"
#include "tests/support/allocations.h"
#include "tests/support/client_fixture.h"
#include "tools/bundle_writer/bundle_writer.h"

namespace client {
namespace {

using engine::Vector3;
using testing::ElementsAre;
using testing::HasSubstr;

using Decals = ClientTest;

// What the triangles cover of the projector's picture, which has the area 1.
float covered(const MeshTreeSearch& search, const VMeshProjector& projector) {
    // Adds up the areas of the single triangles as the projector sees them. An overlap is counted
    // twice and a gap not at all, so a sum of 1 together with the bounds check below speaks for
    // one full layer.
    float area = 0;
    for (const auto& face : faces_of(search)) {
        // `at` is where a corner starts among the nine floats of a face: 0, 3 or 6.
        const auto seen = [&](std::size_t at) {
            const Vector3 in_box = projector.uvProjectionMatrix() *
                                   engine::Vector4(face[at], face[at + 1], face[at + 2], 1);
            // Clamping leaves a point inside the unit box where it is, so the distance is how far
            // a corner sticks out. Depth is checked here too, before it is dropped for the area.
            EXPECT_LT(glm::distance(in_box, glm::clamp(in_box, 0.0f, 1.0f)), 1e-4f);
            return Vector3(in_box.x, in_box.y, 0);
        };
        // Half the length of the cross product is the area whichever way the triangle winds:
        // corners (0, 0), (1, 0) and (0, 1) give 0.5.
        area += glm::length(glm::cross(seen(3) - seen(0), seen(6) - seen(0))) / 2;
    }
    return area;
}

TEST_F(Decals, CoverTheProjectorsPictureOnceAndEqualCuttingEveryTriangle) {
    const MeshTree* const tree = hills(40, 40);
    // The copy has a single leaf with all 3200 triangles, so `plain` has no nodes to skip and
    // serves as the measure for the real tree.
    const MeshTreeData flat = without_tree(*tree->data());
    MeshTreeSearch search, plain;
    // Many whole nodes; then, in the same buffers, less, and so little that one edge crosses both
    // sides of a slab.
    for (const float size : {9.0f, 8.9f, 2.0f, 0.1f}) {
        for (const Vector3 angles : {Vector3(90, 0, 0), Vector3(75, 33, 10)}) {
            VMeshProjector* const projector = projector_on({0.37f, 0, -1.21f}, angles, size);
            // Has to be set before `aim`, which takes the clip planes from the projector as it is
            // then.
            projector->aspectRatio = 1.3f;
            aim(search, *projector);
            aim(plain, *projector);
            // Comes after `aim`, which has the clip planes filled in afresh. Only `search` is
            // changed, and it must still find the same faces as `plain`.
            search.m_clipPlanes.twoSideClipping = false;
            tree->Search(search);
            plain.Search(flat);
            // `faces_of` sorts the faces, so the two searches may find them in different orders,
            // but the corners must agree exactly.
            EXPECT_EQ(faces_of(search), faces_of(plain)) << size;
            EXPECT_NEAR(covered(search, *projector), 1, 0.002f) << size;
            EXPECT_LT(glm::distance(search.bounds().extents, plain.bounds().extents), 1e-4f);
        }
    }
    // The same search has just run with these buffers, so running it again must not need new
    // memory.
    if (allocations_are_counted()) {
        EXPECT_EQ(allocations_of([&] { tree->Search(search); }), 0);
    }
}

TEST_F(Decals, AreEmptyFromBelowBesideAndOutOfReach) {
    const MeshTree* const tree = hills(8, 8);
    // The projector stands 20 units above the ground, so a far plane at 15 ends at height 5, while
    // the hills rise no higher than 1.
    VMeshProjector* const too_short = projector_on({0, 0, 0}, {90, 0, 0}, 2);
    too_short->SetFarClipPlane(15);
    MeshTreeSearch search;
    // The ground reaches from -4 to 4. The first projector looks up from beneath it, and the
    // second is centred at x 9, well past the edge.
    for (const VMeshProjector* projector : {projector_on({0, 0, 0}, {-90, 0, 0}, 2),
                                            projector_on({9, 0, 0}, {90, 0, 0}, 2), too_short}) {
        aim(search, *projector);
        tree->Search(search);
        EXPECT_TRUE(faces_of(search).empty());
    }
}

TEST_F(Decals, BuffersAreSharedByClassOfSize) {
    // Up to 2048 the class is one less than the position of the highest set bit: 1023 has bit 9
    // and gives 8, 1024 has bit 10 and gives 9. The expected class for 4096 is 12, so that pattern
    // does not carry on to it.
    for (const auto& [vertices, size_class] :
         {std::pair{3u, 0}, {4, 1}, {7, 1}, {1023, 8}, {1024, 9}, {2048, 10}, {4096, 12}}) {
        EXPECT_EQ(MeshTreeSearch::GetResultBufferIndex(vertices), size_class);
    }
}

// Keeps a small built tree and its JSON record side by side. Tests load the record, or a damaged
// copy of it, through a bundle packed in memory and compare with the original.
class StoredTrees : public ClientTest {
protected:
    struct Unreferenced : engine::References {
        void write(engine::Json&, const engine::AnyRef&) const override {}
        engine::AnyRef read(const engine::Json&, const engine::ClassInfo&) const override {
            return nullptr;
        }
    };
    StoredTrees() {
        engine::write_record(stored, built.get(), engine::class_of<MeshTree>(), Unreferenced());
        // The class name is put into the record by hand, beside the fields that `write_record`
        // wrote.
        stored["class"] = "MeshTree";
    }
    // The record is packed as `hills.record.json` but asked for as `hills`. The tree is used after
    // `unload(false)`, so it has to outlive its bundle.
    static MeshTree* load(const engine::Json& record) {
        engine::Bundle* const bundle =
            engine::Bundle::open(tools::pack_bundle({{"hills.record.json", record.dump()}}));
        auto* const tree = bundle->load<MeshTree>("hills");
        bundle->unload(false);
        return tree;
    }
    const engine::Ref<MeshTree> built = hills(3, 3);
    engine::Json stored;
};

TEST_F(StoredTrees, GiveTheSameDecal) {
    MeshTreeSearch search;
    aim(search, *projector_on({0, 0, 0}, {80, 20, 0}, 1));
    built->Search(search);
    // A copy, since the next search reuses the same result buffers.
    const auto wanted = faces_of(search);
    load(stored)->Search(search);
    EXPECT_EQ(faces_of(search), wanted);
    // Two empty results would also be equal, so the decal must have hit something.
    EXPECT_FALSE(wanted.empty());
}

TEST_F(StoredTrees, ThatAreDamagedGiveOneErrorWithTheirName) {
    // The 3 by 3 hills have 16 vertices and 54 indices. Vertex 16 is thus one too many, and 53
    // lies within the indices but starts no triangle. The root is the last node; -1 marks a leaf,
    // so -2 is neither a leaf nor a node.
    const int root = int(built->data()->m_treeNodes.size()) - 1;
    const std::string root_child = "/tree/m_treeNodes/" + std::to_string(root) + "/m_childIndex";
    for (const auto& [place, value] : {std::pair<std::string, int>{"/tree/m_indices/4", 16},
                                       {"/tree/m_treeNodes/0/m_triangles/0", 53},
                                       {root_child, root - 1},
                                       {root_child, 0},
                                       {root_child, -2}}) {
        // Each case damages a fresh copy, and the log is emptied before loading, so the one error
        // expected belongs to this damage alone.
        engine::Json damaged = stored;
        damaged[engine::Json::json_pointer(place)] = value;
        forget_log();
        EXPECT_EQ(load(damaged), nullptr) << place;
        EXPECT_THAT(errors(), ElementsAre(HasSubstr("hills.record.json"))) << place;
    }
}

}  // namespace
}  // namespace client
