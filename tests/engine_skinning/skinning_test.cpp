/*
 * Draws small scenes through the studio's camera and judges skinned and combined meshes,
 * instancing, projectors and outlines, mostly by the pixels that come out. A test builds MeshData
 * from cards, and skin() hangs the mesh on bones that stand where the bind poses have them, so the
 * figure starts unbent. The test then moves bones, calls picture() and compares the image with
 * another one or looks up single points with at(). Whatever would disturb a comparison is switched
 * off before the next picture, because objects stay in the scene until the test ends.
 */
#include "engine/graphics/marks/outline.h"
#include "engine/graphics/marks/projector.h"
#include "engine/graphics/meshes/combine.h"
#include "studio.h"
#include "tests/support/allocations.h"

using namespace engine;

namespace {

class Skinning : public PictureStudio {
public:
    // With a bone of its own for each bind pose, which stands where that pose has it.
    SkinnedMeshRenderer* skin(Mesh* mesh) {
        auto* renderer = SceneObject::create("figure")->add_component<SkinnedMeshRenderer>();
        std::vector<Ref<Transform>> bones;
        for (const Matrix4x4& pose : mesh->bind_poses()) {
            Transform& bone = SceneObject::create("bone")->transform();
            bone.set_parent(&renderer->transform());
            // Column 3 of a bind pose holds its translation, and its negative is the bone's place
            // only as long as the pose neither turns nor scales. For bound_at({0, 0.4, 0}) the
            // column is (0, -0.4, 0), so the bone stands at y = 0.4 and bone times pose gives the
            // identity.
            bone.set_local_position(-Vector3(pose[3]));
            bones.push_back(&bone);
        }
        renderer->set_mesh(mesh);
        renderer->set_bones(bones);
        renderer->set_shared_material(paint.get());
        return renderer;
    }

    // A small card at the origin whose bone has taken it to (1, 1).
    SkinnedMeshRenderer* moved_card() {
        MeshData data = card({-0.3f, -0.3f}, {0.3f, 0.3f}, on_bone(0));
        // With an identity pose the bone starts at the origin, so its later position is exactly
        // how far the card moves. It then covers 0.7 to 1.3 on both axes, while the mesh's own
        // bounds stay around the origin.
        data.bind_poses = {Matrix4x4(1)};
        SkinnedMeshRenderer* renderer = skin(mesh_of(data));
        renderer->bones()[0]->set_local_position({1, 1, 0});
        return renderer;
    }

    static Matrix4x4 bound_at(Vector3 place) {
        return pose_matrix(-place, kNoRotation, Vector3(1));
    }
};

// Compares the renderer with the same sums done here on the CPU, drawn as a plain mesh. The bones
// stand at y = -1, -0.3, 0.4 and 1.1, and twelve cards are stacked a quarter of a unit apart from
// y = -1.5.
TEST_F(Skinning, TheVertexStageBendsAsTheSumsDo) {
    MeshData ribbon;
    for (int i = 0; i < 4; ++i) ribbon.bind_poses.push_back(bound_at({0, float(i) * 0.7f - 1, 0}));
    for (int i = 0; i < 12; ++i) {
        const float y = float(i) / 4 - 1.5f;
        BoneWeights weights{{0, 1, 2, 3}};  // neither sorted nor adding up to 1
        for (int k = 0; k < 4; ++k)
            weights.weights[k] = 1 / (0.3f + std::abs(y + 1.03f - 0.7f * float(k)));
        add_card(ribbon, {-0.3f, y}, {0.3f, y + 0.2f}, weights);
    }
    SkinnedMeshRenderer* figure = skin(mesh_of(ribbon));
    figure->transform().set_position({0.2f, 0, 1});
    figure->transform().set_euler_angles({0, 20, 10});
    figure->transform().set_local_scale(Vector3(0.9f));

    for (const int asked : {0, 1, 2, 4}) {
        SCOPED_TRACE(asked);
        for (std::size_t k = 0; k < 4; ++k) {
            // Bone 1 stays straight, bone 0 turns one way and bones 2 and 3 the other. The angle
            // depends on the number asked for, so the pose differs in each round.
            figure->bones()[k]->set_local_euler_angles(Vector3(9, 5 + asked, 25) * (float(k) - 1));
        }
        figure->set_bones_per_vertex(asked);
        figure->set_enabled(true);
        const Image bent = picture();
        figure->set_enabled(false);
        // The figure must cover a good part of the picture, or the comparison below would also
        // pass with two empty images.
        EXPECT_GT(differing(bent, picture()), 700);

        MeshData by_hand = ribbon;
        for (std::size_t i = 0; i < ribbon.positions.size(); ++i) {
            const Vector4 weights = ribbon.bone_weights[i].weights;
            std::array order{0, 1, 2, 3};
            // Sorts the bone numbers by weight, heaviest first, so that the first ones are those
            // that count when fewer than four are asked for. Asking for 0 is taken as four.
            std::ranges::sort(order, std::greater(), [&](int k) { return weights[k]; });
            Matrix4x4 sum(0);
            for (const int k : std::span(order).first(asked ? std::size_t(asked) : 4)) {
                sum += figure->bones()[k]->local_to_world() * ribbon.bind_poses[k] * weights[k];
            }
            // Each matrix is affine with 1 in its last corner, so sum[3][3] is the total of the
            // weights used, and dividing by it does what scaling them to 1 would do. The normals
            // need no such division, because the shader normalizes them.
            by_hand.positions[i] = sum * Vector4(ribbon.positions[i], 1) / sum[3][3];
            by_hand.normals[i] = sum * Vector4(ribbon.normals[i], 0);
        }
        MeshRenderer* plain = show(by_hand);
        // The positions are already in world space and the plain object stands at the origin. A
        // few pixels may differ, since the two ways round differently along edges.
        EXPECT_LE(differing(bent, picture()), 3);
        plain->set_enabled(false);
    }
}

// Twenty parts have bones numbered 0 to 49, and combining must shift them: bone 7 of the third
// part becomes 2 * 50 + 7 = 107. Two cards left on the same bone would leave another cell of the
// grid empty.
TEST_F(Skinning, AThousandBonesOfCombinedPartsEachMoveTheirOwn) {
    std::vector<CombineEntry> entries;
    for (int part = 0; part < 20; ++part) {
        MeshData data;
        for (int i = 0; i < 50; ++i) add_card(data, {0, 0}, {0.08f, 0.08f}, on_bone(i));
        data.bind_poses.assign(50, Matrix4x4(1));
        entries.push_back({mesh_of(data), 0});
    }
    Mesh* whole = combine(entries, Combined::kOneSubMesh);
    // After this the mesh can no longer be read, yet skin() still takes its bind poses and the
    // renderer must still bend it.
    whole->upload(false);
    EXPECT_FALSE(whole->readable());
    SkinnedMeshRenderer* figure = skin(whole);
    ASSERT_EQ(figure->bones().size(), 1000u);

    MeshData by_hand;
    for (std::size_t i = 0; i < 1000; ++i) {
        // Lays the bones out in rows of 32, an eighth of a unit apart, from the lower corner of
        // the view. Bone 33 goes to (1, 1) / 8 - 2 = (-1.875, -1.875). Cards of 0.08 leave gaps
        // between the cells, so a misplaced one shows.
        const Vector2 place = Vector2(i % 32, i / 32) / 8.0f - 2.0f;
        figure->bones()[i]->set_local_position({place, 0});
        add_card(by_hand, place, place + 0.08f);
    }
    const Image bent = picture();
    EXPECT_EQ(differing(bent, picture()), 0);  // also once its channels are gone
    figure->set_enabled(false);
    show(by_hand);
    EXPECT_EQ(differing(bent, picture()), 0);
}

TEST_F(Skinning, CombinedEntriesBringTheirVerticesAndAllTheirBindPoses) {
    MeshData coat = card({0, 0}, {1, 1}, on_bone(0));
    add_card(coat, {2, 0}, {3, 1}, on_bone(1));
    // The two sub-meshes leave vertices 3 and 5 unused, which shows below whether only the needed
    // vertices are brought along.
    coat.triangles = {{0, 1, 2}, {4, 6, 7}};
    coat.bind_poses = {bound_at({1, 0, 0}), bound_at({2, 0, 0})};
    MeshData hat = card({-5, 0}, {-4, 3});
    hat.colors.assign(4, {255, 0, 0, 255});
    const Mesh* two = mesh_of(coat);

    // The coat comes in twice, once for each sub-mesh, with a mesh without bones and an entry
    // without a mesh between them. The missing mesh still takes a sub-mesh of its own, so the last
    // entry is number 3.
    const CombineEntry entries[]{{two, 0}, {mesh_of(hat), 0}, {nullptr, 0}, {two, 1}};
    const Mesh* whole = combine(entries, Combined::kSubMeshForEach);
    ASSERT_EQ(whole->sub_meshes().size(), 4u);
    // Three vertices from the coat, four from the hat, none from the empty entry and three more
    // from the coat.
    ASSERT_EQ(whole->positions().size(), 10u);
    ASSERT_EQ(whole->bind_poses().size(), 4u);
    const std::uint32_t last = whole->sub_meshes()[3].indices.at(0);
    EXPECT_EQ(whole->positions()[last], Vector3(2, 0, 0));
    // Bind poses are not shared between entries: the coat's two come in again for its second
    // entry, so its bone 1 becomes 2 + 1 = 3.
    EXPECT_EQ(whole->bone_weights().at(last), on_bone(3));
    EXPECT_EQ(whole->bind_poses()[3], coat.bind_poses[1]);
    // The coat has no colours of its own, but the hat has, so the coat's vertices are filled up
    // with white.
    EXPECT_EQ(whole->colors().at(last), (Color32{255, 255, 255, 255}));
    EXPECT_EQ(whole->bone_weights().at(3), BoneWeights());
    // Center and half size: x runs from -5 to 3 and y from 0 to 3.
    EXPECT_EQ(whole->bounds(), (Bounds{{-1, 1.5f, 0}, {4, 1.5f, 0}}));
}

TEST_F(Skinning, WhatHangsOnNoBoneRests) {
    MeshData data;
    add_card(data, {-1.9f, 0}, {-1.1f, 1}, on_bone(0));   // its bone ends
    add_card(data, {-0.9f, 0}, {-0.1f, 1}, on_bone(1));   // moves
    add_card(data, {0.1f, 0}, {0.9f, 1}, on_bone(5000));  // no such bone
    add_card(data, {1.1f, 0}, {1.9f, 1});                 // no weight
    // The first pose is not the identity, so a card that lost its bone but still went through its
    // pose would be shifted by (-1, -1) and leave its place.
    data.bind_poses = {bound_at({1, 1, 0}), Matrix4x4(1)};
    SkinnedMeshRenderer* figure = skin(mesh_of(data));
    for (const Ref<Transform>& bone : figure->bones()) bone->translate({0, -1.5f, 0});
    // Draws once while both bones live, so the bone's end has to be noticed by a renderer that has
    // already made its matrices.
    picture();
    destroy_now(&figure->bones()[0]->object());
    const Image image = picture();
    for (const float x : {-1.5f, 0.5f, 1.5f}) EXPECT_NE(at(image, {x, 0.5f}), kNothing) << x;
    EXPECT_EQ(at(image, {-0.5f, 0.5f}), kNothing);
    EXPECT_NE(at(image, {-0.5f, -1}), kNothing);
}

// The figure stands at x = -10 while its bone holds the card at (1, 1). Judged by the mesh's
// bounds it is out of view and not drawn, although the card itself would be visible.
TEST_F(Skinning, BoundsAreTheMeshsOrSetOrFollowTheBones) {
    SkinnedMeshRenderer* figure = moved_card();
    figure->transform().set_position({-10, 0, 0});
    figure->bones()[0]->set_position({1, 1, 0});
    EXPECT_EQ(figure->local_bounds(), figure->mesh()->bounds());
    EXPECT_EQ(at(picture(), {1, 1}), kNothing);
    figure->set_update_when_off_screen(true);
    EXPECT_NEAR(glm::distance(figure->bounds().center, Vector3(1, 1, 0)), 0, 1e-4);
    EXPECT_NE(at(picture(), {1, 1}), kNothing);
    figure->set_update_when_off_screen(false);
    // A half size of 20 around x = -10 reaches from -30 to 10 and so takes in the whole view.
    figure->set_local_bounds({Vector3(0), Vector3(20)});
    EXPECT_NE(at(picture(), {1, 1}), kNothing);
}

TEST_F(Skinning, ACopyBendsByItsOwnBones) {
    SkinnedMeshRenderer* figure = moved_card();
    // The bone is a child of the figure, so it is copied too, and the copy's renderer has to refer
    // to that one. If it still used the first figure's bone, nothing would show at (-1, 1).
    copy(&figure->object())->transform().children()[0]->set_local_position({-1, 1, 0});
    const Image image = picture();
    EXPECT_NE(at(image, {1, 1}), kNothing);
    EXPECT_NE(at(image, {-1, 1}), kNothing);
}

TEST_F(Skinning, WhatCastsOnlyShadowsShowsBentThroughReplacementsAndCommandsAlone) {
    SkinnedMeshRenderer* figure = moved_card();
    figure->set_shadow_mode(ShadowMode::kShadowsOnly);
    EXPECT_EQ(at(picture(), {1, 1}), kNothing);
    camera->set_replacement(Stage::shader(kShaded));
    EXPECT_NE(at(picture(), {1, 1}), kNothing);
    // Without the replacement the camera leaves the figure out again, so what shows next can only
    // come from the command buffer.
    camera->reset_replacement();
    const auto commands = std::make_shared<CommandBuffer>();
    commands->draw_renderer(figure, paint.get());
    camera->add_commands(CameraEvent::kAfterOpaque, commands);
    EXPECT_NE(at(picture(), {1, 1}), kNothing);
}

// The counter in the pose tells how often matrices were made. Two pictures after one move raise it
// once, and a move that takes the figure 50 units out of view does not raise it, although its bone
// has moved along.
TEST_F(Skinning, MatricesAreMadeOnlyAfterAMoveAndOnlyForWhatIsSeen) {
    SkinnedMeshRenderer* figure = moved_card();
    const SkinPose* pose = figure->pose();
    const std::uint32_t before = pose->changes;
    figure->bones()[0]->translate({0.1f, 0, 0});
    picture();
    picture();
    EXPECT_EQ(pose->changes, before + 1);
    figure->transform().translate({50, 0, 0});
    picture();
    EXPECT_EQ(pose->changes, before + 1);
}

TEST_F(Skinning, InstancesAreOneDrawAndLookLikeSingleOnes) {
    const MeshData shapes[]{card({0, 0}, {0.3f, 0.3f}), card({0, 0}, {0.1f, 0.6f})};
    Mesh* const meshes[]{mesh_of(shapes[0]), mesh_of(shapes[1])};
    PropertyBlock block;
    MeshRenderer* last = nullptr;
    for (int i = 0; i < 8; ++i) {
        // show() makes a new mesh on each call, so the shared one is put in afterwards. Only
        // objects with the same mesh can go into one draw.
        last = show({}, {float(i) * 0.45f - 1.8f, -1, 0});
        last->object().component<MeshFilter>()->set_mesh(meshes[i % 2]);
        block.set("_Color", Color{float(i) / 8, 1, 0.5f, 1});
        block.set("_Lift", float(i) / 4);
        // The shader lists _Color and _Lift as per instance, so they may differ within a draw.
        // _Shared is not listed, so it must be equal for objects to be drawn together.
        block.set("_Shared", 3.0f);
        last->set_property_block(&block);
    }
    const Image single = picture();
    paint->set_instancing(true);
    EXPECT_EQ(differing(single, picture()), 0);

    Recorder& recorder = Recorder::install();
    camera->render();
    // One draw for each of the two meshes. Once the last object has another _Shared it needs a
    // draw of its own, which makes three.
    EXPECT_EQ(recorder.draws().size(), 2u);
    block.set("_Shared", 4.0f);
    last->set_property_block(&block);
    recorder.clear();
    camera->render();
    EXPECT_EQ(recorder.draws().size(), 3u);
}

TEST_F(Skinning, ShadersReadBonesAndFloatColours) {
    paint->set_shader(Stage::shader(R"(shader Reading
pass
both
varying vec4 seen;
end
vertex
void main() {
    seen = vec4(bone_indices.x / 1000.0, bone_weights.x, color.b / -500.0, 1.0);
    gl_Position = to_clip(position);
}
end
fragment
void main() { color_out = seen; }
end)"));
    // The heavier bone is given second, and the weights add up to 5. The shader must see bone 400
    // first with 4 / 5 of the weight: 0.4 * 255 = 102 and 0.8 * 255 = 204. A blue of -100 gives
    // 0.2, or 51, which a colour held to 0..1 could not.
    Mesh* mesh = show(card({-1, -1}, {1, 1}, {{7, 400}, {1, 4, 0, 0}}))->mesh();
    mesh->set_float_colors(std::vector<Color>(4, {0, 0, -100, 1}));
    EXPECT_EQ(at(picture(), {0, 0}), (Color32{102, 204, 51, 255}));
}

TEST_F(Skinning, AProjectorDrawsOverWhatStandsInItsBox) {
    moved_card();
    show(card({-2, -2}, {2, 0}));
    show(card({-2, 0.5f}, {0, 1.5f}))->object().set_layer(5);
    show(card({-2, 0.1f}, {2, 0.4f}), {0, 0, -4});  // behind its far plane
    auto* projector = SceneObject::create("lamp")->add_component<Projector>();
    projector->transform().set_position({0, 0.5f, 3});
    // Turned to look along -z, the box spans x from -1.5 to 1.5, y from -0.5 to 1.5 and z down to
    // -3. The scale of 9 must not change that.
    projector->transform().set_euler_angles({0, 180, 0});
    projector->transform().set_local_scale(Vector3(9));
    projector->orthographic_size = 1;
    projector->aspect = 1.5f;
    projector->far_plane = 6;
    projector->ignored_layers = 1 << 5;
    projector->material = make<Material>(Stage::shader(R"(shader Thrown
property _Color color 1 0 0 1
pass
both
varying vec3 box;
end
vertex
uniform mat4 _Projector;
void main() { box = (_Projector * vec4(to_world(position), 1.0)).xyz; gl_Position = to_clip(position); }
end
fragment
uniform vec4 _Color;
void main() {
    if (box.xy != clamp(box.xy, 0.0, 1.0)) discard;
    color_out = _Color + vec4(0.0, step(0.5, box.x), 0.0, 0.0);
}
end)"));
    paint->set("_Color", Color{0, 0, 1, 1});
    const Image image = picture();
    const Color32 blue{0, 0, 255, 255}, red{255, 0, 0, 255}, yellow{255, 255, 0, 255};
    // Its x runs against the world's: at x = -1.4 it is (1.4 + 1.5) / 3 = 0.97, hence yellow, and
    // at 1.4 it is 0.03, hence red. The blue points lie beside the box, below it, on the ignored
    // layer and beyond the far plane.
    const std::pair<Vector2, Color32> expected[]{
        {{1, 1}, red},      {{1.4f, -0.4f}, red}, {{-1.4f, -0.4f}, yellow}, {{1.6f, -0.4f}, blue},
        {{1, -0.6f}, blue}, {{-1, 1}, blue},      {{1, 0.25f}, blue}};
    for (const auto& [point, color] : expected) {
        EXPECT_EQ(at(image, point), color) << point.x << ", " << point.y;
    }
}

TEST_F(Skinning, AnOutlineGoesAroundAllBelowItsObjectInTheirPose) {
    SkinnedMeshRenderer* figure = moved_card();
    MeshRenderer* child = show(card({-0.5f, -1.2f}, {0.9f, 0}));
    child->transform().set_parent(&figure->transform());
    PropertyBlock block;
    block.set("_Lift", 1.0f);  // its own shader moves it
    child->set_property_block(&block);
    show(card({-1.5f, -1.5f}, {-1, -1}));
    const Image bare = picture();

    auto* outline = figure->object().add_component<Outline>();
    EXPECT_EQ(differing(bare, picture()), 0);
    outline->steady_on({1, 0.8f, 0, 1});
    const Image image = picture();
    EXPECT_TRUE(looks_like(encode_png(image), "outline", "engine_skinning/pictures"));
    const Color32 gold{255, 204, 0, 255};
    // A pixel is about 0.031 units wide, so these points lie just outside the edges: the bent card
    // ends at x = 1.3, and the child, lifted by 1, at y = -0.2.
    EXPECT_EQ(at(image, {1.33f, 1}), gold);
    EXPECT_EQ(at(image, {0, -0.23f}), gold);
    EXPECT_EQ(at(image, {0.92f, 0.85f}), at(bare, {0.92f, 0.85f}));  // where the two overlap
    EXPECT_EQ(at(image, {-1.53f, -1.2f}), kNothing);

    outline->set_enabled(false);
    EXPECT_EQ(differing(bare, picture()), 0);
}

TEST_F(Skinning, ASteadyFrameNeedsNoNewMemory) {
    Graphics::set_device(nullptr);  // one that keeps nothing
    SkinnedMeshRenderer* figure = moved_card();
    figure->set_update_when_off_screen(true);
    figure->object().add_component<Outline>()->flashing_on({}, {}, 1);
    figure->object().add_component<Projector>()->material = paint;
    paint->set_instancing(true);
    SceneObject& prop = show(card({0, 0}, {1, 1}), {0, 0, 1})->object();
    for (int i = 0; i < 20; ++i) copy(&prop);
    const auto step = [&] {
        figure->bones()[0]->rotate(kUp, 1);
        frame();
    };
    // The first rounds may still allocate, for instance while buffers grow to their size. They
    // also run where allocations are not counted, so the scene is exercised before the test is
    // skipped.
    for (int i = 0; i < 3; ++i) step();
    if (!allocations_are_counted()) GTEST_SKIP() << "needs a sanitizer";
    EXPECT_EQ(allocations_of(step), 0);
}

TEST_F(Skinning, AFlashingOutlineGoesToAndFro) {
    camera->set_enabled(false);
    frame();
    auto* outline = SceneObject::create("beast")->add_component<Outline>();
    outline->steady_on({0, 0, 1, 1});
    outline->flashing_on({0, 0, 0, 1}, {1, 0, 0, 1}, 5);
    // At 5 flashes a second one takes 0.2 seconds, so frames of 0.05 catch it halfway there, at
    // the second colour, halfway back and at the first.
    for (const float red : {0.5f, 1.0f, 0.5f, 0.0f}) {
        frame(0.05);
        EXPECT_NEAR(outline->color()->r, red, 1e-3);
    }
    outline->flashing_off();
    // The steady colour was kept beneath the flashing and is back without another frame.
    EXPECT_EQ(outline->color()->b, 1);
}

}  // namespace
