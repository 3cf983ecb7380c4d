// The shaders that the debug views draw with.

#include "engine/application/device.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/commands/screen_copy.h"
#include "engine/graphics/graphics.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/graphics/shading/shader_globals.h"
#include "engine/scene/scene_object.h"
#include "tests/support/client_fixture.h"

namespace client {
namespace {

using namespace engine;

// Stacks full-screen layers before an orthographic camera, where distance changes the drawing
// order but not the size. The test draws them normally, then with a replacement shader that counts
// layers, and reads the pixels back.
class DebugShaders : public ClientTest {
public:
    DebugShaders() {
        draw_off_screen(64, 32);
        sample_bundle("shader/shaderEX");
        eye = SceneObject::create("eye")->add_component<Camera>();
        eye->set_orthographic(true);
        eye->set_orthographic_size(1);
    }

    // Over the whole screen.
    static void add_layer(const char* shader, float distance, Texture* picture) {
        SceneObject* const object = SceneObject::create(shader);
        object->transform().set_position({0, 0, distance});
        object->transform().set_local_scale({4, 4, 1});
        object->add_component<MeshFilter>()->set_mesh(screen_quad());
        auto* const material = make<Material>(Shader::find(shader));
        material->set_main_texture(picture);
        object->add_component<MeshRenderer>()->set_shared_material(material);
    }
    static Color32 in_the_middle() {
        const Image image = Graphics::screen_image().value();
        // Of 64 * 32 = 2048 pixels, half is 1024, the start of row 16; adding 32 moves to the
        // middle of that row. This holds only for a screen 64 wide.
        return image.pixels[image.pixels.size() / 2 + 32];
    }

    Ref<Camera> eye;
};

TEST_F(DebugShaders, CountEveryLayer) {
    auto* const green = make<Texture2D>(1, 1, TextureFormat::kRgba32);
    green->set_pixels(0, 0, 1, 1, std::vector<Color32>{{0, 255, 0, 255}});
    green->apply();
    // The nearest layer is opaque and green, so it alone is seen in the normal picture.
    add_layer("V/Character/Unlit/Texture", 2, green);
    add_layer("V/Character/Unlit/Texture", 3, nullptr);  // hidden
    add_layer("V/Character/Unlit/Transparent", 4, nullptr);
    frame();
    EXPECT_EQ(in_the_middle(), (Color32{0, 255, 0, 255}));

    constexpr float kBase = 0.1f;
    // Each layer adds this much red, including those hidden in the normal picture, so three layers
    // come to about 0.3.
    shader_globals().set("overBaseValue", kBase);
    auto* const capture =
        make<RenderTexture>(RenderTextureFormat{64, 32, 16, PixelFormat::kArgb32});
    eye->set_target(capture);
    eye->set_replacement(Shader::find("V/Util/CalOverDraw"));
    frame();
    std::vector<Color32> pixels(64 * 32);
    ASSERT_TRUE(Graphics::device().read(*capture, 0, 0, 64, 32, pixels));
    double red = 0;
    for (const Color32 pixel : pixels) red += pixel.r / 255.0;
    // Dividing by the base value and the pixel count gives the mean number of layers. Eight bits
    // cannot hold 0.1 exactly: at 26 of 255 per layer, three make 78, which reads as 3.06, hence
    // the tolerance.
    EXPECT_NEAR(red / kBase / double(pixels.size()), 3, 0.1);

    auto* const flash = make<Material>(Shader::find("V/ScreenEffect/FlashScreen_Effect_Shader"));
    flash->set_main_texture(capture);
    Graphics::set_target(nullptr);
    // Draws the capture to the screen; the red must arrive unchanged, with full alpha.
    Graphics::draw_mesh(screen_quad(), Matrix4x4(1), flash);
    EXPECT_EQ(in_the_middle(), (Color32{pixels[0].r, 0, 0, 255}));

    // Both settings are undone, and the green picture comes back only if nothing of the counting
    // pass remains.
    eye->set_target(nullptr);
    eye->reset_replacement();
    frame();
    EXPECT_EQ(in_the_middle(), (Color32{0, 255, 0, 255}));
}

}  // namespace
}  // namespace client
