// The sample's effects as players see them.
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/particles/line_renderer.h"
#include "engine/graphics/particles/trail_renderer.h"
#include "engine/graphics/textures/texture_2d.h"
#include "resources/shaders/shader_manager.h"
#include "tests/effects/effects_fixture.h"
#include "tests/support/picture.h"

namespace client {
namespace {

using namespace engine;

// Renders effects through a camera of their own and compares the captured frame with a stored
// picture. The constructor blinds the main camera and sets up eye; play preloads an effect, seeds
// the random numbers, places it and runs it for a given time, and shows makes the comparison. The
// order within play matters: the seed has to be set right before the effect is placed, so that its
// particles come out the same in every run.
class EffectPictures : public EffectsTest {
public:
    EffectPictures() : EffectsTest(true) {
        Camera::main()->set_layers(0);
        look_from({0, 2.2f, -3.6f}, {0, 0, 1, 1});
    }
    Ref<Camera> eye;

    // Makes a new camera and puts it into eye; the camera that was there before goes on existing.
    // The depth places it after the main camera.
    Camera* look_from(Vector3 place, Rect part) {
        eye = SceneObject::create()->add_component<Camera>();
        eye->set_depth(Camera::main()->depth() + 0.5f);
        eye->set_background({0.07f, 0.1f, 0.17f, 1});
        // The shift binds tighter than the or: the mask holds the layer of scene effects and layer
        // 0, where the ribbons' objects are.
        eye->set_layers(1u << CommonConst::SceneEffectLayer | 1);
        eye->set_viewport(part);
        eye->set_field_of_view(42);
        eye->transform().set_position(place);
        eye->transform().look_at({0, 0.4f, 0});
        return eye.get();
    }
    void play(const std::string& name, const std::string& fields, double seconds) {
        preload(name);
        ParticleSystem::seed(1);
        // The fields follow a comma inside the table; Lua allows a comma before the closing brace,
        // so they may be empty.
        lua("fx = place('" + name + "', { hideFxStrategy = Hide.NotHide, " + fields + "})");
        // The time is split into four equal frames, whatever its length.
        frames(4, seconds / 4);
    }
    static testing::AssertionResult shows(const std::string& name) {
        EXPECT_THAT(errors(), testing::IsEmpty());
        return looks_like(Graphics::capture(), name, "effects/pictures");
    }
};

TEST_F(EffectPictures, SparksOfAHit) {
    play("hit", "spawnPos = Vector3(0, 0.4, 0)", 0.16);
    EXPECT_TRUE(shows("hit"));
}

TEST_F(EffectPictures, TheRingOfTheShrine) {
    play("shrine_ring", "", 3);
    EXPECT_NEAR(object_of("fx").transform().find("runes")->euler_angles().y, 72, 1);
    EXPECT_TRUE(shows("shrine_ring"));
}

// The second camera renders in the middle of the first one's frame.
TEST_F(EffectPictures, DustFacesEachOfTwoCameras) {
    eye->set_viewport({0, 0, 0.5f, 1});
    // first must be taken from eye before look_from replaces it; the declarations run from left to
    // right.
    const Ref<Camera> first = eye, second = look_from({4, 0.6f, 0}, {0.5f, 0, 0.5f, 1});
    // Switched off, the second camera renders just when the listener below tells it to.
    second->set_enabled(false);
    const int listener = Camera::on_before_render().add([&](Camera& camera) {
        // The check for the first camera also keeps the second one's rendering from starting
        // another.
        if (&camera == first.get()) second->render();
    });
    play("dust", "", 0.3);
    // The listener refers to this test's local variables, so it has to be gone before they are.
    Camera::on_before_render().remove(listener);
    EXPECT_TRUE(shows("dust"));
}

TEST_F(EffectPictures, ALineAndATrail) {
    // The line and the trail share one material; their widths and colours are set on the
    // renderers.
    auto* const light =
        make<Material>(ShaderManager::Instance().FindShader("V/Particles/Additive"));
    auto* const line = SceneObject::create()->add_component<LineRenderer>();
    auto* const trail = SceneObject::create()->add_component<TrailRenderer>();
    line->set_shared_material(light);
    line->set_positions(
        std::array<Vector3, 4>{{{-2.5f, 0, 0}, {-1, 0.4f, 1}, {1, -0.3f, -1}, {2.5f, 0.5f, 0}}});
    line->set_widths(0.04f, 0.2f);
    line->set_colors({0.2f, 0.5f, 1, 1}, {0.2f, 1, 0.6f, 1});
    trail->set_shared_material(light);
    trail->set_widths(0.25f, 0);
    trail->set_colors({1, 0.8f, 0.3f, 1}, {1, 0.1f, 0, 0});
    // 32 frames of 0.04 seconds lead the trail a little more than once around an ellipse, as 8
    // exceeds a full turn of 6.28, while it slowly rises.
    for (float turn = 0; turn < 8; turn += 0.25f) {
        trail->transform().set_position({std::cos(turn) * 1.5f, turn / 7, std::sin(turn)});
        frame(0.04);
    }
    EXPECT_TRUE(shows("ribbons"));
}

TEST_F(EffectPictures, BetweenTwoWidgetsAndClippedByTheirPanel) {
    preload("shrine_ring");
    ParticleSystem::seed(1);
    // A white texture lets each widget show its own colour unchanged.
    expose("white",
           engine::make<Texture2D>(Image{2, 2, std::vector(4, Color32{255, 255, 255, 255})}));
    // The widgets have the depths 1 and 9 and the runes get 5, so they must appear above the large
    // patch and below the narrow one. The object is scaled by 280 because sizes under the panel
    // are in its own units, such as its width of 1100.
    lua(R"(
        local panel = UIPanel.Create(UIRoot.ActiveMainRoot.object)
        panel.clipping, panel.baseClipRegion = 3, Vector4(0, 0, 1100, 560)
        panel.object:AddComponent(ParticleClipHelper)
        for depth, part in pairs({ [1] = { 1100, 560, Color(0.2, 0.16, 0.35, 1) }, [9] = { 900, 90, Color(0.9, 0.6, 0.2, 1) } }) do
            local patch = UITexture.Create(panel.object)
            patch.mainTexture = white
            patch.width, patch.height, patch.color, patch.depth = part[1], part[2], part[3], depth
        end
        ring = place('shrine_ring', { fxWeight = Weight.UI })
        local object = ring:GetSceneObject()
        object.transform:SetParent(panel.transform, false)
        object.transform.localScale, object.transform.localEulerAngles = Vector3.one * 280, Vector3(-90, 0, 0)
        ring:SetLayer(panel.object.layer)
        UIDepthHelper.Begin(object.transform:Find('runes').object, false).depth = 5
    )");
    frames(6, 0.1);
    // Under a panel that clips, the material must have changed to the clipping variant of its
    // shader, also in a child that got no depth of its own.
    EXPECT_EQ(object_of("ring")
                  .transform()
                  .find("motes")
                  ->object()
                  .component<Renderer>()
                  ->shared_material()
                  ->shader()
                  ->name(),
              "V/Particles/AdditiveClip 1");
    EXPECT_TRUE(shows("in_a_panel"));
}

}  // namespace
}  // namespace client
