// What the client finds out by drawing.

#include "core/settings/common_const.h"
#include "engine/scene/scene.h"
#include "render/quality/check_support_stencil.h"
#include "render/quality/check_support_vert_tex_2d_lod.h"
#include "render/quality/hard_ware_quality.h"
#include "tests/render_effects/screen_effects_fixture.h"

namespace client {
namespace {

using RealDevice = ScreenEffectsTest;

TEST_F(RealDevice, PassesBothTests) {
    EXPECT_EQ(logged("ratio=1.0"), 1) << "the driver has drawn one plane of two";
    EXPECT_EQ(lua("CheckSupportStencil.GetSupportStencilTest()"), "true");
    // Has to be on before the first asking, since that answer is kept.
    CommonConst::OpenAnimationInstance = true;
    EXPECT_EQ(lua("HardWareQuality.SupportAnimationInstance()"), "true");
    EXPECT_TRUE(CheckSupportVertTex2DLod::GetSupportRGBAHalfTest());
    EXPECT_EQ(logged("not finished yet"), 0);
    // The objects used for measuring must be gone once the answers are there.
    EXPECT_EQ(Scene::find("TestPlaneA"), nullptr);
    EXPECT_EQ(Scene::find("CheckSupportStencilObject"), nullptr);
}

// Color and layer say what the device is like, the rest what is expected of it. Where nothing
// could be measured, the stencil counts as supported, but vertex textures and half floats don't.
struct Failing {
    const char* color;  // that both shaders add, without any stencil; null: there are none
    bool layer, stencil, vertex_textures, half_floats, measured;
};

class OtherDevice : public ClientTest, public testing::WithParamInterface<Failing> {};

TEST_P(OtherDevice, GivesItsAnswerOnce) {
    const Failing& device = GetParam();
    draw_off_screen(16, 16);
    if (device.layer) Layers::set_name(20, "Shadow_Only");
    // The bracket closed right after "vec4(" belongs to the end of the raw string, not to the
    // shader. With the first row the text reads vec4(0.05, 0.0, 1.0, 1.0).
    for (const std::string name : {"CheckSupportStencil", "CheckSupportVertTex2DLod"}) {
        if (!device.color) break;
        StackTest::material("shader \"V/Util/" + name + R"("
pass
blend one one
depth_test always
vertex
    void main() { gl_Position = to_clip(position); }
end
fragment
    void main() { color_out = vec4()" +
                            device.color + ", 1.0); }\nend\n");
    }
    // The second round must add nothing: four calls begin a test, yet each class complains of its
    // shader once at most.
    for (int twice = 0; twice < 2; ++twice) {
        CheckSupportStencil::BeginCheckStencil();
        CheckSupportVertTex2DLod::BeginCheckTex2DLod();
    }
    EXPECT_EQ(CheckSupportStencil::GetSupportStencilTest(), device.stencil);
    EXPECT_EQ(CheckSupportVertTex2DLod::GetSupportVertTex2DLodTest(), device.vertex_textures);
    EXPECT_EQ(CheckSupportVertTex2DLod::GetSupportRGBAHalfTest(), device.half_floats);
    EXPECT_EQ(logged("not finished yet"), device.measured ? 0 : 3);
    EXPECT_EQ(logged("Can't find shader"), device.measured ? 0 : 2);
    EXPECT_EQ(logged("no layer \"Shadow_Only\""), device.layer ? 0 : 2);
    EXPECT_THAT(Scene::roots(), testing::IsEmpty());
}

// The first two rows differ only in color, so their opposite answers come from what was drawn. The
// third lacks the layer and the fourth the shaders, and both end in the same fallback answers.
INSTANTIATE_TEST_SUITE_P(, OtherDevice,
                         testing::Values(Failing{"0.05, 0.0, 1.0", true, false, true, false, true},
                                         Failing{"0.0, 0.0, 0.0", true, true, false, true, true},
                                         Failing{"1.0, 0.0, 0.0", false, true, false, false, false},
                                         Failing{nullptr, true, true, false, false, false}),
                         [](const auto& row) { return std::to_string(row.index); });

}  // namespace
}  // namespace client
