// The stack's effects as they look, on one small scene.

#include "engine/content/bundle.h"
#include "engine/object/describe.h"
#include "render/effects/image_effect_base.h"
#include "render/effects/image_effect_manager.h"
#include "tests/support/picture.h"
#include "tests/support/stack_fixture.h"
#include "ui/toolkit/bridge/res_common.h"
#include "ui/toolkit/bridge/ui_helper.h"

namespace client {
namespace {

using Pixels = std::vector<Color32>;

constexpr int kWidth = 256, kHeight = 144;
constexpr Color kWhite{1, 1, 1, 1};

// A transparent square whose colour is that expression of `at`, its place on the screen.
std::string probe(const std::string& color) {
    // The hash in the name keeps the shaders of different expressions apart. _Zero is a property,
    // so its value isn't known when the shader is compiled, and _Zero / _Zero is really divided
    // for each pixel.
    return R"(shader "Test/Probe )" + std::to_string(std::hash<std::string>()(color)) + R"("
property _Zero float 0
tag Queue Transparent
pass
cull off
depth_write off
vertex
    void main() { gl_Position = to_clip(position); }
end
fragment
    uniform sampler2D _DepthTexture, _GrabPassTexture;
    uniform float _Zero;
    void main() { vec2 at = gl_FragCoord.xy * _ScreenSize.zw; color_out = )" +
           color + "; }\nend\n";
}

class Negative : public ImageEffectBase {
public:
    void apply_effect(RenderTexture* source, RenderTexture* destination) override {
        draw(source, destination);
    }
    static void describe(Describe<Negative>& c) { c.base<ImageEffectBase>(); }
};

// position.xy goes straight to clip space, so a mesh from -1 to 1 fills the target wherever the
// camera looks. texelFetch reads the very same pixel, without filtering: (1, 0, 0) becomes (0, 1,
// 1).
constexpr std::string_view kNegative = R"(
shader "Test/Negative"
pass
depth_test always
depth_write off
vertex
    void main() { gl_Position = vec4(position.xy, 0.0, 1.0); }
end
fragment
    uniform sampler2D _MainTex;
    void main() { color_out = vec4(1.0 - texelFetch(_MainTex, ivec2(gl_FragCoord.xy), 0).rgb, 1.0); }
end
)";

// The destructor fails a test that leaves errors in the log, so a test that provokes one has to
// call forget_log() itself.
class Pictures : public StackTest {
public:
    Pictures() { draw_off_screen(kWidth, kHeight); }
    ~Pictures() override { EXPECT_THAT(errors(), testing::IsEmpty()); }

    // Three boards, 3, 10 and 30 away, and a lamp.
    void build_scene() {
        show({-1.9f, -0.6f, 3}, 1.4f, {0.9f, 0.3f, 0.2f, 1}, 6);
        show({0, 0, 10}, 5, {0.9f, 0.9f, 0.8f, 1}, 8);
        show({19, -4, 30}, 17, {0.3f, 0.8f, 0.4f, 1}, 8);
        lamp = show({5.5f, 3.5f, 10}, 0.8f, {4, 3, 1, 1});
    }
    // Bloom, Lut and Linear are on in a new stack. With them off the stack should change nothing,
    // and a test sees just the effect it switches on.
    void add_plain_stack() {
        add_stack();
        lua("stack.OpenBloom = false stack.OpenLut = false stack.OpenLinear = false");
    }

    Pixels picture(const std::string& script = {}) {
        lua(script);
        frame();
        return Graphics::screen_image().value().pixels;
    }
    static Color32 at(const Pixels& pixels, int x, int y) {
        return pixels.at(std::size_t(y * kWidth + x));
    }
    Color32 middle(const std::string& script = {}) { return at(picture(script), 130, 75); }

    // The greatest difference in any channel, in that part.
    static int difference(const Pixels& a, const Pixels& b, Rect part = {0, 0, kWidth, kHeight}) {
        // The far edges don't count: {108, 48, 44, 48} covers x from 108 to 151 and y from 48 to
        // 95. One differing pixel is enough, so 0 means that the parts are equal.
        int most = 0;
        for (int y = int(part.y); y < int(part.y + part.height); ++y) {
            for (int x = int(part.x); x < int(part.x + part.width); ++x) {
                most = std::max(most, engine::difference(at(a, x, y), at(b, x, y)));
            }
        }
        return most;
    }

    Ref<MeshRenderer> lamp;
};

TEST_F(Pictures, EachEffectShowsAndLeavesNoTrace) {
    const struct {
        const char *name, *which, *settings;
    } effects[]{
        {"bloom", "Bloom", "stack.intensity = 8 stack.threshold = 1 stack.diffusion = 8"},
        {"gamma", "Linear", ""},
        {"color_table", "Lut", ""},
        {"aberration", "ChromaticAberration", "stack.ca_intensity = 1"},
        {"vignette", "Vignette", "stack.vi_intensity = 0.4"},
        {"masked_vignette", "Vignette",
         "stack:SetVignetteParam(Vector2.zero, Color.New(0.3, 0, 0, 1), "
         "HDRHelper.VignetteMode.Masked, 0, 0, 0, 7, false, mask)"},
        {"fading", "ColorFading",
         "stack.cf_fadingprogress = 0.6 stack.cf_fadingColor = Color.white"},
        {"blur", "GaussianBlur", "stack.gb_downSample = 2 stack.gb_iterations = 2"},
        {"depth_of_field", "DOF", "stack.aperture = 0.7"},
        {"sky", "DynamicSky", ""},
    };
    build_scene();
    // The stack loads its table when it is made, so this has to be set before add_plain_stack().
    color_table = R"({"saturation": 0.1, "gain": [1.1, 0.9, 0.6]})";
    expose("mask", sample_bundle("model/auxTexture/commonTexture/mask")->main_asset());
    add_plain_stack();
    add_sky();
    const Pixels first = picture();
    for (const auto& effect : effects) {
        // The space in front separates the switch from the settings. Just the switch is turned
        // back afterwards; the settings stay for the entries that follow, so the order of the two
        // vignettes matters.
        const std::string which = std::string(" stack.Open") + effect.which;
        picture(effect.settings + which + " = true");
        EXPECT_TRUE(looks_like(Graphics::capture(), effect.name, "render_stack/pictures"));
        EXPECT_EQ(difference(picture(which + " = false"), first), 0) << effect.name;
    }

    // The new boards change the scene, so this has to come after the comparisons with first.
    for (const float x : {-4.2f, -2.2f}) show({x, 2.2f, 12}, 1.3f, {0.1f, 0.1f, 0.1f, 1});
    picture("stack.OpenDynamicSky = true stack.OpenLightShaft = true");
    EXPECT_TRUE(looks_like(Graphics::capture(), "light_shafts", "render_stack/pictures"));
}

TEST_F(Pictures, APartOfTheScreenStaysSharpAlsoWithoutHdr) {
    build_scene();
    eye->allow_hdr = false;
    // In pixels this is 128 by 72 at (64, 72). A stack that drew through a picture of another size
    // would blur it by more than the 1 left for rounding.
    eye->set_viewport({0.25f, 0.5f, 0.5f, 0.5f});
    const Pixels first = picture();
    add_plain_stack();
    EXPECT_LE(difference(picture(), first), 1);
}

TEST_F(Pictures, BloomSpreadsMoreFromValuesAboveOne) {
    lamp = show({0, 0, 10}, 1, kWhite);
    eye->set_background({0, 0, 0, 1});
    add_plain_stack();
    // Pixel 140 lies beside the lamp, where the background is black and the light comes from the
    // bloom. If colours were cut off at 1 before the bloom, a lamp of 4 would give the same value
    // as one of 1.
    const int from_one = at(picture("stack.OpenBloom = true stack.intensity = 5"), 140, 72).r;
    lamp->shared_material()->set("_Color", Color{4, 4, 4, 1});
    EXPECT_GT(from_one, 2);
    EXPECT_GT(at(picture(), 140, 72).r, 3 * from_one);
}

TEST_F(Pictures, ANeutralColorTableChangesNothingInEitherForm) {
    show({0, 0, 1}, 4, kWhite)
        ->set_shared_material(material(probe("vec4(at, fract(at.x * 7.0), 1.0)")));
    // The form of the table is settled when a stack is made, so each round sets
    // half_float_textures first and ends by destroying its stack.
    for (const bool half : {true, false}) {
        Device::current().graphics.half_float_textures = half;
        add_plain_stack();
        const Pixels plain = picture("eye.allowHdr = false");
        EXPECT_LE(difference(picture("stack.OpenLut = true"), plain), 2);
        ASSERT_TRUE(stack->lutTexture);
        destroy_now(stack->lutTexture.get());
        EXPECT_LE(difference(picture(), plain), 2) << "nor does a lost one";
        destroy_now(stack.get());
    }
}

TEST_F(Pictures, ThePlaneInFocusStaysSharp) {
    build_scene();
    add_plain_stack();
    const Pixels sharp = picture(), focused = picture("stack.aperture = 0.7 stack.OpenDOF = true");
    // The focus is 10 away by default, where the middle board stands. The two parts below look at
    // the near board on the left and the far one on the right.
    EXPECT_LE(difference(sharp, focused, {108, 48, 44, 48}), 2);
    EXPECT_GT(difference(sharp, focused, {30, 30, 30, 30}), 40);
    EXPECT_GT(difference(sharp, focused, {190, 30, 30, 30}), 40);
}

TEST_F(Pictures, TheCheckedCopyKeepsWhatIsNoNumberFromSpreading) {
    show({0, 0, 10}, 1, kWhite)->set_shared_material(material(probe("vec4(_Zero / _Zero)")));
    show({1, 0, 10}, 1, kWhite)->set_shared_material(material(probe("vec4(1.0 / _Zero)")));
    add_plain_stack();
    const Pixels checked = picture("stack.OpenBloom = true stack.openNanCheck = true");
    // The broken pixels themselves turn black, and the background ten pixels from the middle keeps
    // its blue of 64. Unchecked, the bloom carries them into their surroundings.
    EXPECT_EQ(at(checked, 128, 72).r, 0);
    EXPECT_EQ(at(checked, 140, 72).r, 0);
    EXPECT_NEAR(at(checked, 128, 82).b, 64, 4);
    EXPECT_GT(difference(picture("stack.openNanCheck = false"), checked), 50);
}

TEST_F(Pictures, MaterialsReadDepthAndWhatIsBehindThem) {
    // With planes at 5 and 20, a distance of 10 is stored as (1/5 - 1/10) / (1/5 - 1/20) = 2/3, or
    // 170 of 255. The square at 8 writes no depth; it would give 1/2, or 128.
    eye->set_near_plane(5);
    eye->set_far_plane(20);
    show({0, 0, 10}, 5, {1, 0.5f, 0, 1});
    show({0, 0, 8}, 2, kWhite)
        ->set_shared_material(material(
            probe("vec4(texture(_DepthTexture, at).r, texture(_GrabPassTexture, at).gr, 1.0)")));
    add_plain_stack();
    const Color32 seen = middle("stack.OpenDepth = true eye.object:AddComponent(GrabPassHelper)");
    EXPECT_NEAR(seen.r, 170, 4);  // two thirds of the buffer's range
    // The swizzle .gr puts the board's green, 0.5, into green and its red, 1, into blue, so the
    // grabbed colour can't be mistaken for the board itself.
    EXPECT_NEAR(seen.g, 128, 4);
    EXPECT_EQ(seen.b, 255);
}

TEST_F(Pictures, StackDepthAndAnEarlierImageEffectAllReachTheScreen) {
    show({0, 0, 10}, 5, {1, 0, 0, 1});
    add_plain_stack();
    eye->object().add_component<Negative>()->shader = material(kNegative)->shader();
    lua("stack.OpenColorFading = true stack.cf_fadingprogress = 0.5 stack.OpenDepth = true");
    const Color32 seen = middle();
    // The fading goes to black and comes first: red 1 becomes 0.5, and its negative is 0.5 again,
    // or 128, while green 0 becomes 1, or 255. In the other order green would be 128.
    EXPECT_NEAR(seen.r, 128, 3);
    EXPECT_EQ(seen.g, 255);

    // The helper's textures keep their size, and the picture still fills the screen.
    lua("ImageEffectManager.clearEffect()");
    // The width has to stay, because at() counts in rows of kWidth. Of the 288 rows, 144 is the
    // middle, and 280 shows the background, whose blue of 64 is faded to 32.
    Screen::set_size(kWidth, 2 * kHeight);
    frame();
    EXPECT_NEAR(at(picture(), 128, 144).r, 128, 3);
    EXPECT_NEAR(at(picture(), 128, 280).b, 32, 3);

    Screen::set_size(kWidth, kHeight);
    EXPECT_EQ(middle("stack.OpenDepth = false stack.OpenColorFading = false").r, 255);
}

TEST_F(Pictures, AnImageEffectThatCannotWorkSwitchesItselfOff) {
    UIHelper::GameRunning = true;
    const auto survives = [&](Shader* shader, bool supported) {
        ResCommon::instance().supportImageEffects = [=] { return supported; };
        auto* const effect = eye->object().add_component<Negative>();
        effect->shader = shader;
        // A Ref turns null when its object is destroyed, so this catches an effect that switches
        // itself off but keeps its material.
        const Ref<Material> its_material = effect->material();
        frame();
        EXPECT_EQ(bool(its_material), effect->enabled());
        return effect->enabled();
    };
    Shader* const shader = material(kNegative)->shader();
    EXPECT_TRUE(survives(shader, true));
    EXPECT_FALSE(survives(shader, false));
    EXPECT_FALSE(survives(nullptr, true));
    shader->set_broken();
    EXPECT_FALSE(survives(shader, true));
    EXPECT_EQ(logged("Shader is not supported !!! shader = Test/Negative"), 1);
}

TEST_F(Pictures, TheSharedGridCanOnlyBeCleared) {
    const Ref<Mesh> grid = ImageEffectManager::PolygonMesh();
    ImageEffectManager::set_PolygonMesh(ImageEffectManager::SquareMesh());
    EXPECT_EQ(logged("Do not set ImageEffectManager m_PolygonMesh any other null value"), 1);
    EXPECT_EQ(ImageEffectManager::PolygonMesh(), grid.get());
    // Null destroys the grid, and the next PolygonMesh() makes a new one.
    ImageEffectManager::set_PolygonMesh(nullptr);
    EXPECT_FALSE(grid);
    // 29 by 24 cells of two triangles each make 4176 indices.
    EXPECT_EQ(ImageEffectManager::PolygonMesh()->sub_meshes()[0].indices.size(), 29u * 24 * 6);
    forget_log();
}

}  // namespace
}  // namespace client
