/*
 * Checks a floor with `VReflection` and water with `FadeOutPlanarReflection`: by pictures, by the
 * renders of their cameras, and by what they put into materials and leave in the scene. `floor()`
 * and `water()` build the surfaces, and listeners on the after-render event see cameras as they
 * finish. Those listeners refer to locals of a test or helper, so they are removed before these
 * end.
 */
#include "engine/application/quality.h"
#include "engine/graphics/particles/particle_renderer.h"
#include "engine/graphics/particles/particle_system.h"
#include "scene/fade_out_planar_reflection.h"
#include "scene/v_reflection.h"
#include "tests/scenery/yard.h"

namespace client {
namespace {

using testing::ElementsAre;

class Mirrors : public Yard {
public:
    // It carries an F, and goes on below the surface in red.
    void lettered_post() const {
        // An F has no symmetry, so a picture flipped the wrong way is noticed. The red box reaches
        // from -1.5 to -0.5; red in a reflection would mean that things below the surface were not
        // cut off. The gold bars stand 0.07 out of the wood so that they are not hidden in it.
        look({0, 1.6f, -4.2f}, {0, 0.1f, 0});
        const Color wood{0.55f, 0.38f, 0.22f, 1}, gold{1, 0.85f, 0.25f, 1};
        box({0, 0.4f, 0}, {0.2f, 0.8f, 0.2f}, wood);
        box({0, 1.4f, 0}, {1.1f, 1.3f, 0.2f}, wood);
        box({-0.22f, 1.4f, -0.12f}, {0.16f, 1, 0.1f}, gold);
        box({0.08f, 1.82f, -0.12f}, {0.5f, 0.16f, 0.1f}, gold);
        box({0, 1.42f, -0.12f}, {0.3f, 0.16f, 0.1f}, gold);
        box({0, -1, 0}, {2, 1, 1}, {1, 0, 0, 1});
    }
    static MeshRenderer* surface(Color color, const char* shader) {
        return box({0, 0, 0}, {40, 0.001f, 40}, color, shader);
    }

    Material* floor() {
        MeshRenderer* const shown = surface({0.25f, 0.22f, 0.28f, 1}, "Scene/Mirror");
        expose("floor", &shown->object());
        lua("mirror = floor:AddComponent(VReflection) mirror.textureSize = 256");
        // The floor's own material is returned because the mirror puts its texture and matrix
        // there.
        return shown->shared_material();
    }
    static FadeOutPlanarReflection* water() {
        SceneObject& object = surface({0.07f, 0.3f, 0.42f, 1}, "Scene/Water")->object();
        auto* const reflection = object.add_component<FadeOutPlanarReflection>();
        reflection->reflectionMask = ~0u;
        return reflection;
    }

    // For each time that a mirror's camera draws in the next frame, the layers that it leaves out.
    std::vector<std::uint32_t> next_reflections() {
        std::vector<std::uint32_t> masks;
        const int listener = Camera::on_after_render().add([&](Camera& camera) {
            // A mirror's camera is disabled and rendered by hand, which tells it from ordinary
            // ones. The inverted layers are those it leaves out, and they also tell which mirror
            // drew.
            if (!camera.enabled()) masks.push_back(~camera.layers());
        });
        frame();
        Camera::on_after_render().remove(listener);
        return masks;
    }
    static constexpr std::uint32_t kWater = 2, kTerrain = 4;
};

TEST_F(Mirrors, AFloorShowsThePostAndParticlesReversed) {
    draw_off_screen(320, 240);
    lettered_post();
    floor();
    // With a fixed seed and four steps of 0.25 the sparks are the same in each run, as the picture
    // needs.
    ParticleSystem::seed(3);
    SceneObject* const fountain = SceneObject::create();
    fountain->transform().set_position({1.8f, 0.3f, 0});
    fountain->transform().set_forward(kUp);
    auto* const sparks = fountain->add_component<ParticleSystem>();
    sparks->rate = 14;
    sparks->start_size = {0.1f, 0.2f};
    sparks->start_speed = {1.2f, 1.6f};
    auto* const glow = make<Material>(Shader::find("V/Particles/Additive"));
    glow->set("_TintColor", Color{1, 0.5f, 0.1f, 1});
    // A renderer may have come with the particle system, so one is added only if it is absent.
    auto* shown = fountain->component<ParticleRenderer>();
    (shown ? shown : fountain->add_component<ParticleRenderer>())->set_shared_material(glow);
    frames(4, 0.25);
    EXPECT_TRUE(shows("mirror_floor"));
}

TEST_F(Mirrors, WaterShowsThePostFadingWithHeight) {
    draw_off_screen(320, 240);
    lettered_post();
    water()->MirrorFadeLength = 3;
    frame();
    EXPECT_TRUE(shows("water"));
}

TEST_F(Mirrors, EachRendersOnceForItsCamerasAndNoneInsideAnother) {
    floor();
    water()->clipPlaneOffset = -0.5f;  // so it is in its own picture
    lua("mirror.clipPlaneOffset = -0.5");
    EXPECT_THAT(next_reflections(), testing::UnorderedElementsAre(kTerrain, kWater));

    // With a second camera the water draws once for each, while the floor still draws once, for
    // the main one. With the eye disabled, the water's render for the other camera remains.
    SceneObject::create("other")->add_component<Camera>()->copy_from(*eye);
    EXPECT_THAT(next_reflections(), testing::UnorderedElementsAre(kTerrain, kWater, kWater));
    eye->set_enabled(false);
    EXPECT_THAT(next_reflections(), ElementsAre(kWater));
}

TEST_F(Mirrors, WaterWithoutAPlaceForThePictureDrawsNone) {
    water()->reflectionSampler = "_Unknown";
    EXPECT_THAT(next_reflections(), ElementsAre());
}

TEST_F(Mirrors, AFloorHandsItsPictureToAllBelowItEvenWhenItSkipsDrawing) {
    const Material* const own = floor();
    MeshRenderer* const tile = box({0, 0, 0}, Vector3(1), {}, "Scene/Mirror");
    Transform& plane = Scene::components<VReflection>().at(0)->transform();
    tile->transform().set_parent(&plane);
    // The tile is a child of the plane, and the plane is moved off the origin so that a matrix
    // ignoring its position would fail below.
    plane.set_position({1, 0, 0});
    lua("mirror.clipPlaneOffset = 1");
    // An offset of 1 puts the mirror plane at height 1, so the eye at 2 is mirrored to 2 * 1 - 2 =
    // 0. The floor skips its drawing there.
    look({0, 2, -5}, {0, 0, 0});  // mirrored to the height 0
    EXPECT_THAT(next_reflections(), ElementsAre());

    const Ref<Texture> first = tile->shared_material()->get<Texture*>("_ReflectionTex");
    ASSERT_TRUE(first);
    // The matrix takes points measured from the plane: (1, 0, 3) with the plane at (1, 0, 0) is
    // (2, 0, 3) in the world. After division by w it must fall where the eye sees that point.
    const Vector4 in_picture = own->get<Matrix4x4>("_ProjMatrix") * Vector4(1, 0, 3, 1);
    EXPECT_LT(glm::distance(Vector2(in_picture) / in_picture.w,
                            Vector2(eye->world_to_viewport({2, 0, 3}))),
              1e-4f);

    lua("mirror.textureSize = 64");
    frame();
    // The reference turns empty once its texture is destroyed, so a changed size must not leave
    // the old one behind.
    EXPECT_FALSE(first);
    EXPECT_EQ(own->get<Texture*>("_ReflectionTex")->width(), 64);
}

TEST_F(Mirrors, AFloorChangesLightsAndCullingForItsOwnPictureAlone) {
    floor();
    Quality::pixel_lights = 3;
    std::vector<std::pair<int, bool>> seen;
    const int listener = Camera::on_after_render().add(
        [&](Camera&) { seen.emplace_back(Quality::pixel_lights, Graphics::inverted_culling()); });
    frame();
    Camera::on_after_render().remove(listener);
    // The mirror's camera finishes first, without pixel lights and with culling inverted, as
    // mirroring reverses the winding of triangles. The eye then finds both values as they were.
    EXPECT_THAT(seen, ElementsAre(std::pair(0, true), std::pair(3, false)));
}

TEST_F(Mirrors, LeaveNothingBehind) {
    const Ref<Material> material = floor();
    FadeOutPlanarReflection* const sea = water();
    frame();
    const Ref<Texture> picture = Scene::find("boxReflectioneye")->component<Camera>()->target();
    // One mirror is switched off and the other destroyed, so both ways of ending are covered. The
    // frame after them lets the destruction take effect before the checks.
    lua("mirror.enabled = false");
    destroy(sea);
    frame();
    EXPECT_FALSE(picture);
    EXPECT_FALSE(material->get<Texture*>("_ReflectionTex"));
    EXPECT_THAT(Scene::components<Camera>(true), ElementsAre(eye.get()));
}

}  // namespace
}  // namespace client
