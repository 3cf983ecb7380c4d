/*
 * Joins small made-up parts into one mesh and checks which material and bone each triangle ends up
 * with. The fixture holds a skeleton and a list of parts; its add() puts a part of simple
 * triangles into the list, and triangles() combines the list and turns the outcome into readable
 * lines. Tests change the list between calls, so each result depends on the parts added and
 * removed before it. The last tests cover a mesh whose vertices have left main memory and the
 * numbers beyond which combining throws.
 */
#include "engine/graphics/meshes/skinned_mesh_renderer.h"
#include "engine/scene/scene_object.h"
#include "model/spawn/combine_parts.h"
#include "tests/support/client_fixture.h"

namespace client {
namespace {

using namespace engine;
using testing::ElementsAre;

class CombinedModel : public ClientTest {
protected:
    CombinedModel() {
        // There is no "tail" on purpose: parts that name it have a bone that the skeleton lacks.
        for (const char* name : {"hip", "arm"}) {
            SceneObject::create(name)->transform().set_parent(&skeleton->transform());
        }
    }

    // Each sub-mesh is a triangle that hangs on the last of the bones.
    void add(const std::string& name, const std::string& material, std::vector<std::string> bones,
             std::size_t sub_meshes = 1) {
        MeshData data;
        data.positions.resize(3);
        // The index is the last of the part's own bones, so {"tail", "hip"} gives 1, the hip. The
        // list must not be empty, or the subtraction wraps round.
        data.bone_weights.assign(3, {{std::uint16_t(bones.size() - 1)}, {1, 0, 0, 0}});
        data.bind_poses.assign(bones.size(), Matrix4x4(1));
        data.triangles.assign(sub_meshes, {0, 1, 2});
        auto* const mesh = make<Mesh>();
        mesh->assign(data);
        PartElement& part = parts.add(name);
        part.material = make<Material>();
        part.material->set_name(material);
        part.meshHolder = make<MeshHolder>();
        part.meshHolder->BoneContent = std::move(bones);
        part.meshHolder->MeshContent = SceneObject::create();
        part.meshHolder->MeshContent->add_component<SkinnedMeshRenderer>()->set_mesh(mesh);
    }

    // For each triangle its material and its bone.
    Lines triangles() {
        const CombinedParts whole = combine_parts(parts.in_order(), *skeleton);
        Lines lines;
        for (std::size_t i = 0; i < whole.materials.size(); ++i) {
            const auto& corners = whole.mesh->sub_meshes()[i].indices;
            for (std::size_t at = 0; at < corners.size(); at += 3) {
                // One corner is enough, since add() hangs all three on the same bone. A bone that
                // the skeleton lacks is null here and reads "rests".
                const auto& bone =
                    whole.bones->at(whole.mesh->bone_weights()[corners[at]].bones[0]);
                lines.push_back(whole.materials[i]->name() + " " + (bone ? bone->name() : "rests"));
            }
        }
        return lines;
    }

    SceneObject* const skeleton = SceneObject::create();
    PartList parts;
};

TEST_F(CombinedModel, EveryTriangleKeepsItsBone) {
    add("body", "skin", {"tail", "hip"}, 2);
    add("hat", "felt", {"hip", "tail"});
    add("hand", "skin", {"hip", "tail", "arm"});
    // Both "skin" materials are separate objects, yet the hand's triangle joins the body's ahead
    // of the hat's. Each part numbers its bones for itself, so its indices have to be moved to the
    // common list.
    EXPECT_THAT(triangles(), ElementsAre("skin hip", "skin hip", "skin arm", "felt rests"));

    parts.remove("body");
    // The coat is added last but comes first, in the place that the body left.
    add("coat", "wool", {"arm"});
    EXPECT_THAT(triangles(), ElementsAre("wool arm", "felt rests", "skin arm"));
}

TEST_F(CombinedModel, TellsItsVerticesWhenOnlyTheGraphicsDeviceHasThem) {
    add("body", "skin", {"hip"});
    add("hat", "felt", {"hip"});
    auto* const whole = SceneObject::create("whole")->add_component<SkinnedMeshRenderer>();
    whole->set_mesh(combine_parts(parts.in_order(), *skeleton).mesh);
    // These two calls empty the mesh's positions, as the assertion confirms, so the count of 6,
    // two parts of 3 vertices, has to come from elsewhere.
    whole->mesh()->upload(false);
    whole->mesh()->uploaded();
    ASSERT_TRUE(whole->mesh()->positions().empty());
    lua("whole = Engine.SceneObject.Find('whole'):GetComponent(Engine.SkinnedMeshRenderer)");
    EXPECT_EQ(lua("whole.mesh.vertexCount"), "6");
}

TEST_F(CombinedModel, HasItsLimits) {
    // Nothing to combine is an error and not an empty mesh.
    EXPECT_THROW(triangles(), std::runtime_error);
    add("body", "skin", {"hip"}, 19);
    EXPECT_EQ(triangles().size(), 19u);
    // With one material, 19 sub-meshes pass and the twentieth is refused. The hat stays in the
    // list after the throw and counts below.
    add("hat", "felt", {"hip"});
    EXPECT_THROW(triangles(), std::runtime_error);

    parts.remove("body");
    // The hat and these nine make ten parts, each with a material of its own, and pass. The
    // eleventh is refused.
    for (int i = 0; i < 9; ++i) add(std::to_string(i), std::to_string(i), {"hip"});
    EXPECT_EQ(triangles().size(), 10u);
    add("one more", "silk", {"hip"});
    EXPECT_THROW(triangles(), std::runtime_error);
}

}  // namespace
}  // namespace client
