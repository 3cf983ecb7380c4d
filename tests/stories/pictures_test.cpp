// Stories as they look.

#include "effects/story/cinema_image_effects.h"
#include "engine/content/resources.h"
#include "engine/fracture/fractured_object.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/commands/screen_copy.h"
#include "engine/graphics/meshes/renderer.h"
#include "resources/shaders/shader_manager.h"
#include "shapes.h"
#include "story_fixture.h"
#include "tests/support/picture.h"

namespace client {
namespace {

using namespace engine;

// Draws scenes off screen and compares each with a stored picture. The fixture starts a drawn
// game, then gives the main camera and the sun fixed settings, so that pictures can be repeated.
// Tests place meshes with put() or shatter(), set up effects or a timeline, and call expect()
// last, since it captures whatever is there at that moment.
class StoryPictures : public StoryTest {
public:
    // Initialized after the StoryTest base has started the game, which the constructor body below
    // depends on.
    Ref<Camera> eye = Camera::main();

    StoryPictures() : StoryTest(true) {
        eye->set_clear_mode(ClearMode::kColor);
        eye->set_background({0.1f, 0.12f, 0.22f, 1});
        eye->set_field_of_view(40);
        eye->transform().set_position({0, 0.6f, -4.5f});
        eye->transform().look_at(Vector3(0));
        lua("Engine.Shader.SetGlobalVector('_SunDirection', Vector4(0.5, -0.7, 0.5, 0)) "
            "Engine.Shader.SetGlobalColor('_SunColor', Color(0.6, 0.55, 0.45, 1))");
    }

    // Returns the material so that callers can set more on it. Whoever needs the object too passes
    // made, which may stay null.
    static Material* put(Mesh* mesh, Vector3 place, const char* shader, Color color,
                         SceneObject** made = nullptr) {
        SceneObject* const object = SceneObject::create();
        object->transform().set_position(place);
        object->add_component<MeshFilter>()->set_mesh(mesh);
        // A material for each call, so that what one test object sets does not show on its
        // neighbours.
        auto* const material = make<Material>(ShaderManager::Instance().FindShader(shader));
        material->set("_Color", color);
        object->add_component<MeshRenderer>()->set_shared_material(material);
        if (made) *made = object;
        return material;
    }
    // Whole, it has no normals: as one chunk it gets those of its faces.
    static void shatter(Mesh* mesh, Vector3 place, Color color, int count, int pattern = 1) {
        SceneObject* object = nullptr;
        constexpr float kDim = 0.45f;  // the shader is brighter than white, which hides the faces
        put(mesh, place, "Sample/Crystal", {color.r * kDim, color.g * kDim, color.b * kDim, 1},
            &object);
        auto* const thing = object->add_component<FracturedObject>();
        thing->pattern = FracturedObject::Pattern(pattern);
        thing->chunk_count = count;
        // A failed ASSERT returns from this helper alone; the test that called it goes on.
        ASSERT_TRUE(thing->fracture(true));
        for (const FracturedChunk* chunk : thing->chunks()) {
            // Moves each chunk outwards by half its distance from the middle, which opens gaps: a
            // center at x = 0.4 ends up at 0.6. A crystal in one chunk has its center at about
            // zero and stays put.
            chunk->transform().translate(chunk->center() * 0.5f);
        }
    }
    // One chunk each: the crystals look whole, but have the normals they need for lighting.
    static void three_crystals() {
        shatter(crystal(), {-1.6f, 0, 0}, {0.9f, 0.3f, 0.3f, 1}, 1);
        shatter(crystal(), {0, 0, 0}, {0.3f, 0.7f, 0.9f, 1}, 1);
        shatter(crystal(), {1.6f, 0, 0}, {0.4f, 0.9f, 0.4f, 1}, 1);
    }

    void expect(const std::string& name) {
        // A frame of no length draws the scene without moving timelines or effects on.
        frame(0);
        EXPECT_TRUE(looks_like(Graphics::capture(), name, "stories/pictures"));
        EXPECT_THAT(errors(), testing::IsEmpty());
    }
};

TEST_F(StoryPictures, AShatteredCrystalAndRing) {
    shatter(crystal(), {-1.5f, 0, 0}, {0.3f, 0.7f, 0.9f, 1}, 14);
    // Pattern 0 here and the default 1 above, so that one picture covers both.
    shatter(ring(), {1.1f, -0.7f, 0.6f}, {0.95f, 0.7f, 0.25f, 1}, 8, 0);
    expect("shattered");
}

TEST_F(StoryPictures, HalfwayBetweenTwoVirtualCameras) {
    three_crystals();
    // Clip a runs from 0 to 2 and b from 1 to 3, so they overlap between 1 and 2, and time 1.5
    // weighs both equally. Camera b is given a quarter turn about y.
    install("story/turn", {{"turn.object.json", R"({
        "components": [{"class": "PlayableDirector", "playableAsset": {"asset": "turn"},
            "references": [{"name": "a", "value": {"object": "a"}},
                           {"name": "b", "value": {"object": "b"}}]}],
        "children": [
            {"id": "a", "position": [0, 0, -7], "components": [{"class": "VirtualCamera"}]},
            {"id": "b", "position": [-7, 0, 0], "rotation": [0, 0.70710678, 0, 0.70710678],
             "components": [{"class": "VirtualCamera", "fieldOfView": 20}]}]})"},
                           {"turn.timeline.json", R"({"tracks": [{"class": "CameraTrack", "clips": [
        {"duration": 2, "virtualCamera": "a"}, {"start": 1, "duration": 2, "virtualCamera": "b"}]}]})"}});
    eye->transform().set_parent(&load("turn")->transform());
    eye->object().add_component(*Classes::find("CameraBrain"));
    // The time is set before Play(), so playing starts at 1.5. The frame of no length in expect()
    // then keeps it there.
    lua("local director = root:GetComponent(Playables.PlayableDirector) director.time = 1.5 "
        "director:Play()");
    expect("camera_blend");
}

TEST_F(StoryPictures, DissolveFadeAndRipple) {
    Texture* const noise = Resources::load<Texture>("Textures/DissolveMap3");
    Material* const burning =
        put(crystal(), {-2.1f, 0, 0}, "K5/ModelEffect/DissolveEffect", {0.5f, 0.6f, 0.8f, 1});
    // The effects' values are set by hand, without the components that would change them over
    // time, so the picture shows one fixed moment.
    burning->set("_DissolveMap", noise);
    burning->set("_DissolveThreshold", 0.35f);
    put(crystal(), {-0.9f, 0, -0.3f}, "K5/Character/Unlit/Transparent", {1, 0.5f, 0.2f, 0.5f});
    put(screen_quad(), {-0.2f, 0, 1}, "V/Scene/SceneSpriteOrder5ForBattle", {0.4f, 0.9f, 0.5f, 1})
        ->set_main_texture(noise);
    Material* const ripple =
        put(screen_quad(), {2, 0, 1}, "V/Scene/RippleEffect", {0.4f, 0.9f, 0.5f, 1});
    ripple->set_main_texture(noise);
    ripple->set("_WaveIntensity", 0.3f);
    ripple->set("_RingWidth", 0.15f);
    ripple->set("_PastDistance", 0.35f);
    expect("materials");
}

TEST_F(StoryPictures, BloomAndMotionBlur) {
    three_crystals();
    eye->object().add_component<CinemaBloomOptimized>()->SetArg(1, 0, 0.3f, 1, 1, 2);
    eye->object().add_component<CinemaMotionBlur>()->init(2, 1, 3, 9, 0);
    // Time passes before the capture, so that the picture shows the effects running and not their
    // first frame.
    frames(20);
    expect("bloom_and_blur");
}

}  // namespace
}  // namespace client
