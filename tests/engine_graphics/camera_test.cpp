/*
 * Sets up small scenes, renders them through cameras and checks what reached the graphics layer:
 * which materials were drawn, in which order and into which targets. The checks read drawn() for
 * names and recorder.draws() for details of a draw, so no picture is compared here. An Onlooker
 * notes a camera's steps in the shared list heard and can act from inside one of them, while an
 * Effect passes a finished picture on through a material. Some tests call render() on one camera;
 * others use draw_cameras(), which also covers start, visibility and the order among cameras.
 */
#include "engine/application/device.h"
#include "engine/object/describe.h"
#include "stage.h"

using namespace engine;

namespace {

// Shared by the Onlookers of a test and by its event listeners, so that their steps stand in one
// common order. It outlives a single test, which is why the fixture empties it.
std::vector<std::string> heard;

// Tells of the steps around drawing, and can do something in one of them.
class Onlooker : public Component {
public:
    // Runs after the step has been noted, so what it sets off appears later in heard. It may stay
    // empty. The lambdas given here capture locals of the test by reference and must not be called
    // after the test body ends.
    std::function<void(const std::string&)> act;

    void tell(const std::string& step) {
        heard.push_back(name() + " " + step);
        if (act) act(step);
    }
    void start() override { tell("start"); }
    void before_cull() override { tell("before_cull"); }
    void before_render() override { tell("before_render"); }
    void after_render() override { tell("after_render"); }
    // Adds the name of the camera being drawn, so this step needs a current camera. Code that
    // compares the step must therefore look at its beginning, not at the whole text.
    void will_render() override { tell("will_render for " + Camera::current()->name()); }
    void became_visible() override { tell("visible"); }
    void became_invisible() override { tell("invisible"); }

    static void describe(Describe<Onlooker>& c) { c.base<Component>(); }
};

class Effect : public Component {
public:
    Ref<Material> material;
    void apply_effect(RenderTexture* source, RenderTexture* destination) override {
        Graphics::copy(source, destination, material.get());
    }
    static void describe(Describe<Effect>& c) { c.base<Component>(); }
};

struct CameraTest : Stage {
    CameraTest() { heard.clear(); }
};

// The queue counts first, then the sorting order, then the distance. "back glass" is nearest at 1
// but has order -1 and so comes first among the glass; at equal order the farther one at 9
// precedes the one at 3; "front glass" at 20 comes last through its order 2. The thing behind the
// camera and the one without a material leave no draw.
TEST_F(CameraTest, DrawsByQueueThenSortingOrderThenDistance) {
    Camera* eye = camera();
    show(material("near glass", 3000), {0, 0, 3});
    show(material("far glass", 3000), {0, 0, 9});
    show(material("late wall", 2001), {0, 0, 3});
    show(material("wall"), {0, 0, 3});
    show(material("front glass", 3000), {0, 0, 20})->set_sorting_order(2);
    show(material("back glass", 3000), {0, 0, 1})->set_sorting_order(-1);
    show(material("behind"), {0, 0, -5});
    show(nullptr);
    eye->render();
    EXPECT_EQ(drawn(),
              (Names{"wall", "late wall", "back glass", "far glass", "near glass", "front glass"}));
}

TEST_F(CameraTest, SeesItsLayersUpToTheirDistance) {
    Camera* eye = camera();
    // Bits 3 and 4 give the mask 24. "other" keeps the layer it was made with, which is not among
    // them.
    eye->set_layers(1u << 3 | 1u << 4);
    show(material("other"));
    show(material("close"), {0, 0, 10})->object().set_layer(3);
    show(material("distant"), {0, 0, 60})->object().set_layer(3);
    show(material("free"), {0, 0, 60})->object().set_layer(4);
    // The limit holds for layer 3 alone: its thing at 60 is dropped and the one at 10 stays, while
    // layer 4 has no limit set and still shows its thing at 60.
    eye->layer_distances[3] = 50;
    eye->render();
    EXPECT_EQ(drawn(), (Names{"close", "free"}));
}

// With a tag name, the value of that tag in a thing's own shader picks the variant of the
// replacement. Glass has a value that no variant carries and Untagged has no such tag, so both are
// left out. Without a tag name nothing is compared: the three things are all drawn, with the first
// variant.
TEST_F(CameraTest, ReplacementShadersFitByTag) {
    Shader* depth = shader(R"(
shader Depth
variant
tag RenderType Cutout
pass cutout
variant
tag RenderType Opaque
pass opaque)");
    Camera* eye = camera();
    Material* solid = material("solid");
    // The value stays with the thing's own material, so finding 7 in the draw shows that a
    // replacement changes the shader but not the values.
    solid->set("_Color", Vector4(7));
    show(solid);
    show(make<Material>(shader("shader Glass\ntag RenderType Glass\npass")));
    show(make<Material>(shader("shader Untagged\npass")));

    eye->set_replacement(depth, "RenderType");
    eye->render();
    ASSERT_EQ(drawn(), Names{"solid"});
    EXPECT_EQ(recorder.draws()[0].pass, "opaque");
    EXPECT_EQ(recorder.draws()[0].get<Vector4>("_Color").x, 7);

    recorder.clear();
    eye->set_replacement(depth);
    eye->render();
    ASSERT_EQ(recorder.draws().size(), 3u);
    EXPECT_EQ(recorder.draws()[2].pass, "cutout");
}

// A component's start comes just before its first other step, and thus not before the class-wide
// event. Becoming visible is told between culling and before_render, becoming invisible only after
// the camera's after_render.
TEST_F(CameraTest, RunsItsStepsInOrder) {
    Camera* eye = camera("eye");
    eye->object().add_component<Onlooker>();
    show(material("thing"))->object().add_component<Onlooker>();
    // The event belongs to the Camera class and not to one camera, so the listener has to be
    // removed at the end or it would go on writing into heard in later tests.
    const int listener = Camera::on_before_cull().add([](Camera&) { heard.push_back("event"); });
    draw_cameras();
    EXPECT_EQ(heard, (Names{"event", "eye start", "eye before_cull", "thing start", "thing visible",
                            "eye before_render", "thing will_render for eye", "eye after_render"}));
    heard.clear();
    eye->set_layers(0);
    draw_cameras();
    EXPECT_EQ(heard, (Names{"event", "eye before_cull", "eye before_render", "eye after_render",
                            "thing invisible"}));
    Camera::on_before_cull().remove(listener);
}

// The thing leaves sight while it is switched off. The news waits until it is active again and is
// then told once, although two rounds are drawn.
TEST_F(CameraTest, TellsWhatWasSwitchedOffInSightOnceItIsOnAgain) {
    Camera* eye = camera("eye");
    SceneObject& thing = show(material("thing"))->object();
    thing.add_component<Onlooker>();
    draw_cameras();
    thing.set_active(false);
    eye->set_layers(0);
    draw_cameras();
    // Emptied right before switching on, so that only what is told from here on counts.
    heard.clear();
    thing.set_active(true);
    draw_cameras();
    draw_cameras();
    EXPECT_EQ(heard, (Names{"thing invisible"}));
}

// Rendering a camera inside a step of another must give back the outer camera's target and values
// afterwards. The mirror stands at x 100 and sees only "mirrored", so the lake's step is not
// entered again from within it.
TEST_F(CameraTest, DrawsByHandWithinAnother) {
    Camera* eye = camera("eye");
    Camera* mirror = camera("mirror");
    // Being switched off does not keep a camera from being rendered by hand.
    mirror->set_enabled(false);
    mirror->transform().set_position({100, 0, 0});
    mirror->set_target(make<RenderTexture>(RenderTextureFormat{32, 32}));
    auto* lake = show(material("lake"))->object().add_component<Onlooker>();
    show(material("mirrored"), {100, 0, 5});
    lake->act = [&](const std::string& step) {
        if (step.starts_with("will_render")) mirror->render();
    };
    eye->object().add_component<Onlooker>()->act = [&](const std::string& step) {
        if (step != "after_render") return;
        mirror->render();
        Graphics::draw_mesh(quad(), Matrix4x4(1), material("on top"));
    };
    eye->render();
    EXPECT_EQ(drawn(), (Names{"mirrored", "lake", "mirrored", "on top"}));
    const auto draws = recorder.draws();
    EXPECT_EQ(draws[0].targets.color, mirror->target());
    EXPECT_EQ(draws[1].targets.color, Graphics::screen());
    EXPECT_EQ(draws[3].targets.color, Graphics::screen());
    // The mirror at x 100 was rendered just before this draw; 0 shows that the eye's own position
    // is back in the globals.
    EXPECT_EQ(draws[3].get<Vector4>("_CameraPosition").x, 0);
    EXPECT_EQ(Camera::current(), nullptr);
}

// The target is read after before_render, so the thing lands in the small texture. Clearing it in
// after_render does not touch the finished picture, which is then copied to the screen by hand.
TEST_F(CameraTest, ATargetSetInItsOwnStepHoldsForThatPicture) {
    Camera* eye = camera("eye");
    RenderTexture* small = make<RenderTexture>(RenderTextureFormat{16, 16});
    show(material("thing"));
    eye->object().add_component<Onlooker>()->act = [&](const std::string& step) {
        if (step == "before_render") eye->set_target(small);
        if (step != "after_render") return;
        eye->set_target(nullptr);
        Graphics::copy(small, nullptr);
    };
    eye->render();
    const auto draws = recorder.draws();
    ASSERT_EQ(draws.size(), 2u);
    EXPECT_EQ(draws[0].targets.color, small);
    EXPECT_EQ(draws[1].targets.color, Graphics::screen());
}

// Each enabled effect reads what the one before it wrote, and the last writes to the screen. The
// disabled one in the middle is passed over without breaking the chain.
TEST_F(CameraTest, EffectsPassThePictureOn) {
    Camera* eye = camera("eye");
    for (const char* name : {"blur", "off", "grey"}) {
        auto* effect = eye->object().add_component<Effect>();
        effect->material = material(name);
        effect->set_enabled(std::string_view(name) != "off");
    }
    // Without high range the camera draws straight into the screen, so the effects first need a
    // copy of it to read from. That is the leading Engine/Copy.
    eye->allow_hdr = false;
    eye->render();
    EXPECT_EQ(drawn(), (Names{"Engine/Copy", "blur", "grey"}));
    auto draws = recorder.draws();
    EXPECT_EQ(draws[1].source, draws[0].targets.color);
    EXPECT_EQ(draws[2].source, draws[1].targets.color);
    EXPECT_EQ(draws[2].targets.color, Graphics::screen());

    // In a part of the screen only that part is changed.
    recorder.clear();
    // The right half of the screen: the first copy reads with scale 0.5 and offset 0.5 in x, and
    // one more copy puts the result back at x 640 with width 640 of 1280.
    eye->set_viewport({0.5f, 0, 0.5f, 1});
    eye->render();
    EXPECT_EQ(drawn(), (Names{"Engine/Copy", "blur", "grey", "Engine/Copy"}));
    draws = recorder.draws();
    EXPECT_EQ(draws[0].get<Vector4>("_MainTex_ST"), Vector4(0.5f, 1, 0.5f, 0));
    EXPECT_EQ(draws[3].viewport, (Rect{640, 0, 640, 720}));
}

TEST_F(CameraTest, KeepsValuesAboveOneWhereSomethingCanUseThem) {
    show(material("wall"));
    Camera* eye = camera();
    // Renders once and returns the target of the wall's draw. When the color is not cleared, a
    // copy of the existing picture comes first and the wall is draw 1 instead of 0. On the way it
    // checks that the last draw ends in the camera's target, or on the screen if it has none.
    const auto wall_goes_into = [&] {
        recorder.clear();
        eye->render();
        EXPECT_EQ(recorder.draws().back().targets.color,
                  eye->target() ? eye->target() : Graphics::screen());
        return recorder.draws()[eye->clear_mode() == ClearMode::kColor ? 0 : 1].targets.color;
    };
    EXPECT_EQ(wall_goes_into(), Graphics::screen());

    eye->force_intermediate = true;
    EXPECT_EQ(wall_goes_into()->format().pixels, PixelFormat::kR11G11B10);
    // Where packed float targets are not to be had, the intermediate picture takes the default
    // high range format instead.
    Device::current().graphics.packed_float_targets = false;
    EXPECT_EQ(wall_goes_into()->format().pixels, PixelFormat::kDefaultHdr);

    eye->force_intermediate = false;
    eye->object().add_component<Effect>()->material = material("grey");
    // Clearing only depth keeps the colors that are there, so the screen has to be copied into the
    // intermediate picture before the wall is drawn over it.
    eye->set_clear_mode(ClearMode::kDepth);
    RenderTexture* const picture = wall_goes_into();
    EXPECT_EQ(drawn(), (Names{"Engine/Copy", "wall", "grey"}));
    EXPECT_EQ(recorder.draws()[0].get<Texture*>("_MainTex"), Graphics::screen());
    EXPECT_EQ(recorder.draws()[2].source, picture);

    eye->set_clear_mode(ClearMode::kColor);
    // With a texture as target the wall goes directly into it, even though the effect is still
    // attached.
    eye->set_target(make<RenderTexture>(RenderTextureFormat{8, 8, 16}));
    EXPECT_EQ(wall_goes_into(), eye->target());
}

// The buffers only replace where the camera works: target() stays null, the width stays that of
// the screen instead of 8, and a copy brings the picture to the screen at the end. Setting a
// target, even null, drops the buffers.
TEST_F(CameraTest, WorkingBuffersEndOnTheScreen) {
    show(material("wall"));
    Camera* eye = camera();
    const TargetPair own{make<RenderTexture>(RenderTextureFormat{8, 8}),
                         make<RenderTexture>(RenderTextureFormat{8, 8, 24, PixelFormat::kDepth})};
    eye->set_target_buffers(own.color, own.depth);
    eye->render();
    EXPECT_EQ(eye->target(), nullptr);
    EXPECT_EQ(eye->pixel_width(), Screen::width());
    ASSERT_EQ(drawn(), (Names{"wall", "Engine/Copy"}));
    EXPECT_EQ(recorder.draws()[0].targets, own);
    EXPECT_EQ(recorder.draws()[1].targets.color, Graphics::screen());

    recorder.clear();
    eye->set_target(nullptr);
    eye->render();
    EXPECT_EQ(drawn(), (Names{"wall"}));
}

// The target is looked up again after after_render. The effect therefore reads from the screen and
// writes to it, not to the texture the camera was drawn into.
TEST_F(CameraTest, EffectsFollowTheTargetThatAStepHasSet) {
    Camera* eye = camera();
    eye->set_target(make<RenderTexture>(RenderTextureFormat{8, 8, 16}));
    eye->object().add_component<Onlooker>()->act = [&](const std::string& step) {
        if (step == "after_render") eye->set_target(nullptr);
    };
    eye->object().add_component<Effect>()->material = material("grey");
    eye->render();
    ASSERT_EQ(drawn(), (Names{"Engine/Copy", "grey"}));
    EXPECT_EQ(recorder.draws()[0].get<Texture*>("_MainTex"), Graphics::screen());
    EXPECT_EQ(recorder.draws()[1].targets.color, Graphics::screen());
}

TEST_F(CameraTest, CommandsHangBetweenTheGroups) {
    Camera* eye = camera();
    eye->depth_texture = true;
    show(material("wall"));
    show(material("glass", 3000));
    // Listed out of order, so the resulting order can come only from the events and not from the
    // order of adding.
    const std::pair<CameraEvent, const char*> places[]{
        {CameraEvent::kAfterEffects, "after effects"},
        {CameraEvent::kBeforeTransparent, "before transparent"},
        {CameraEvent::kAfterTransparent, "after transparent"},
        {CameraEvent::kAfterOpaque, "after opaque"},
        {CameraEvent::kBeforeOpaque, "before opaque"},
        {CameraEvent::kBeforeEffects, "before effects"}};
    for (const auto& [event, name] : places) {
        auto buffer = std::make_shared<CommandBuffer>(name);
        buffer->draw_mesh(quad(), Matrix4x4(1), material(name));
        eye->add_commands(event, buffer);
    }
    eye->render();
    // depth_texture accounts for the Engine/Copy, which runs after the kAfterOpaque commands and
    // before the transparent group. The two effect events run although the camera has no effect.
    EXPECT_EQ(drawn(),
              (Names{"before opaque", "wall", "after opaque", "Engine/Copy", "before transparent",
                     "glass", "after transparent", "before effects", "after effects"}));
}

// Seen from (1, 2, 3) along x, the point (11, 2, 3) lies 10 ahead, which is the middle (100, 50)
// of the 200 by 100 target at depth 10. The other points go there and back, in perspective and in
// orthographic view.
TEST_F(CameraTest, ConvertsPointsBothWays) {
    Camera* eye = camera();
    eye->set_enabled(false);
    eye->set_target(make<RenderTexture>(RenderTextureFormat{200, 100}));
    eye->transform().set_position({1, 2, 3});
    eye->transform().set_euler_angles({0, 90, 0});  // looks along x
    const auto near = [](Vector3 a, Vector3 b) { return glm::distance(a, b) < 1e-3f; };
    for (const bool flat : {false, true}) {
        eye->set_orthographic(flat);
        EXPECT_TRUE(near(eye->world_to_screen({11, 2, 3}), {100, 50, 10}));
        const Vector3 left = eye->world_to_viewport({11, 2, 4});  // z is to the left now
        EXPECT_LT(left.x, 0.5f);
        EXPECT_TRUE(near(eye->viewport_to_world(left), {11, 2, 4}));
        const Vector3 aside = eye->screen_to_world({30, 80, 10});
        EXPECT_TRUE(near(eye->world_to_screen(aside), {30, 80, 10}));
        const Ray ray = eye->screen_ray({30, 80, 0});
        // The point of the ray nearest to aside; it coincides with aside only if the ray really
        // passes through that pixel's points.
        const float along = glm::dot(aside - ray.origin, ray.direction);
        EXPECT_TRUE(near(ray.origin + along * ray.direction, aside));
    }
}

// The target widths tell the cameras apart: 4 for depth -1, 1280 for the screen at depth 1, 8 for
// depth 2. Had the change from 9 to 1 not been taken up, the screen would come last.
TEST_F(CameraTest, DrawsInRisingDepth) {
    show(material("thing"));
    camera("late", 2)->set_target(make<RenderTexture>(RenderTextureFormat{8, 8}));
    camera("early", -1)->set_target(make<RenderTexture>(RenderTextureFormat{4, 4}));
    Camera* middle = camera("middle", 9);
    middle->set_depth(1);
    middle->object().set_tag("MainCamera");
    draw_cameras();
    std::vector<int> widths;
    for (const auto& draw : recorder.draws()) widths.push_back(draw.targets.color->width());
    EXPECT_EQ(widths, (std::vector<int>{4, 1280, 8}));
    EXPECT_EQ(Camera::main(), middle);
}

}  // namespace
