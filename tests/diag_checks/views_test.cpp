// The debug views, as developers see them.

#include "diag/checks/avatar_debug_helper.h"
#include "diag/checks/mipmap_visualization.h"
#include "diag/checks/over_draw.h"
#include "diag/checks/view_skeleton.h"
#include "diag/stats/stat_helper.h"
#include "engine/application/device.h"
#include "engine/application/input.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/commands/screen_copy.h"
#include "engine/graphics/shading/shader_globals.h"
#include "engine/graphics/textures/texture_2d.h"
#include "engine/scene/scene.h"
#include "model/avatar/my_avatar.h"
#include "render/effect_shader.h"
#include "render/effects/image_effect_manager.h"
#include "tests/model/model_fixture.h"
#include "tests/support/picture.h"

namespace client {
namespace {

using engine::Camera;
using engine::Renderer;
using engine::Vector3;
using testing::HasSubstr;
using testing::IsEmpty;

class DebugViews : public ModelTest {
protected:
    DebugViews() : ModelTest(true) {
        engine::Screen::set_size(640, 360);
        engine::Transform& eye = Camera::main()->transform();
        eye.set_position({0, 0, 0});
        eye.set_rotation(engine::kNoRotation);
    }

    // A square that faces the camera, so many units before it.
    static Renderer& square(Vector3 place, float side, const char* shader) {
        engine::SceneObject* const object = engine::SceneObject::create("square");
        object->transform().set_position(place);
        object->transform().set_local_scale(Vector3(side / 2));
        object->add_component<engine::MeshFilter>()->set_mesh(engine::screen_quad());
        auto* const renderer = object->add_component<engine::MeshRenderer>();
        renderer->set_shared_material(make_effect_material(shader));
        return *renderer;
    }
    static void expect_picture(const std::string& name) {
        EXPECT_TRUE(engine::looks_like(engine::Graphics::capture(), name, "diag_checks/pictures"));
        EXPECT_THAT(errors(), IsEmpty());
    }
    // "Replace All", then "Revert All".
    void press_button() {
        const engine::Vector2 place(100, 360 - 60);
        engine::Input::touch(0, engine::TouchPhase::kBegan, place);
        frame(0);
        engine::Input::touch(0, engine::TouchPhase::kEnded, place);
        frames(2, 0);
    }
    template <typename View>
    static View& view() {
        return *MainCamera::GetMainCameraSceneObject()->component<View>();
    }
};

TEST_F(DebugViews, OverdrawCountsTheLayersOfAPixel) {
    for (const float distance : {5, 6, 7}) {
        square({0, 0, distance}, 100, "V/Character/Unlit/Texture")
            .shared_material()
            ->set_queue(distance > 6 ? 3000 : 2000);
    }
    frames(2, 0);
    const auto before = engine::Graphics::capture();

    lua("ImageEffectManager.OpenOverDrawMode(true)");
    frames(2, 0);
    const OverDraw& counts = view<OverDraw>();
    EXPECT_NEAR(counts.mOverDrawRatio, 3, 0.1f);
    EXPECT_THAT(counts.str_info, HasSubstr("width: 640, height:360, overDraw:"));
    expect_picture("overdraw");

    lua("ImageEffectManager.OpenOverDrawMode(false)");
    frames(2, 0);
    EXPECT_EQ(engine::Graphics::capture(), before);
}

// Each is half as large on the screen as the one before: red, white, cyan.
TEST_F(DebugViews, MipColoursTellTheDistance) {
    for (const Vector3 place :
         {Vector3(-0.9f, -0.3f, 2.4f), {0.8f, -0.6f, 4.8f}, {5, -1.2f, 9.6f}}) {
        square(place, 1.6f, "V/Character/Unlit/Texture");
    }
    frames(2, 0);
    const auto before = engine::Graphics::capture();
    lua("ImageEffectManager.OpenMipMapVisual(true)");
    frames(2, 0);
    press_button();
    expect_picture("mip_levels");
    press_button();
    lua("ImageEffectManager.OpenMipMapVisual(false)");
    frames(2, 0);
    EXPECT_EQ(engine::Graphics::capture(), before);
}

TEST_F(DebugViews, BonesShowOverTheirModel) {
    engine::Transform& eye = Camera::main()->transform();
    eye.set_position({-0.5f, 1.1f, -2.1f});
    eye.look_at({-0.5f, 0.9f, 0});
    Camera::main()->set_background({0.55f, 0.6f, 0.7f, 1});
    make("a", "hero()").GetTransform()->object().add_component<ViewSkeleton>();
    frames(2, 0);
    const auto before = engine::Graphics::capture();
    StatHelper::Instance().showDebugUI = true;
    frames(2, 0);
    expect_picture("skeleton");
    StatHelper::Instance().showDebugUI = false;
    frames(2, 0);
    EXPECT_EQ(engine::Graphics::capture(), before);
}

TEST_F(DebugViews, APreviewFollowsTheHelpersFields) {
    make("a", "hero()");
    lua("preview = AvatarManager.GetInstance():CreateAvatar(a, 100, 100, 1.5, false)");
    const auto preview = *scripts().GetLuaTable("_G").get<std::shared_ptr<MyAvatar>>("preview");
    auto& helper = *engine::SceneObject::create()->add_component<AvatarDebugHelper>();
    helper.enableDebug = true;
    frame();  // without a preview
    helper.Init(preview);
    const Vector3 place = preview->GetAvatarCamera()->transform().position();
    helper.SetShadowArg({1, 0, 0, 1}, {0, 2, 0, 5}, 0.5f);
    helper.SetMirrorArg(0, true, true, 0.5f, 0.4f);
    frame();
    EXPECT_TRUE(preview->GetOpenShadow() && preview->GetOpenMirror());
    helper.shadowFallOff = 0.7f;
    frame();
    EXPECT_EQ(engine::shader_globals().get<float>("_UIShadowFallOff"), 0.7f);

    helper.openDebugCamera = true;
    helper.offset = {0, 1, 0};
    helper.openShadow = helper.openMirror = false;
    frame();
    EXPECT_FALSE(preview->GetOpenShadow() || preview->GetOpenMirror());
    EXPECT_EQ(preview->GetAvatarCamera()->transform().position(), place + Vector3(0, 1, 0));
}

TEST(OverDraw, IsTheAverageOfAllPixels) {
    const std::vector<engine::Color32> pixels(6, {51, 0, 0, 255});
    EXPECT_FLOAT_EQ(OverDraw::average_layers(pixels, 0.1f), 2);
}

}  // namespace
}  // namespace client
