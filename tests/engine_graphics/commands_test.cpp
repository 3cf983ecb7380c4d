/*
 * Records commands into a buffer, changes the world around them, then runs the buffer and looks at
 * the draws that arrive. Together the tests fix what a command keeps from the moment of recording
 * and what it looks up when it runs. Most run the buffer directly through Graphics::run; the one
 * on temporaries hangs it on a camera, because sizes and targets there come from the camera being
 * drawn.
 */
#include "stage.h"

using namespace engine;

namespace {

struct Commands : Stage {
    // Held by a shared pointer because a camera takes its commands in that form.
    std::shared_ptr<CommandBuffer> buffer = std::make_shared<CommandBuffer>("test");

    static RenderTexture* picture(int width = 8, int height = 8) {
        return make<RenderTexture>(RenderTextureFormat{width, height});
    }
};

// Materials and transforms are looked up at the run, so color 2 and x 7 arrive. A property block
// is copied when recorded and keeps its 1. Switching the renderer off does not stop a draw that
// was asked for explicitly.
TEST_F(Commands, ReadMaterialsAndPlacesWhenTheyRun) {
    MeshRenderer* shown = show(material("red"));
    Material* own = material("own");
    own->set("_Color", Vector4(1));
    PropertyBlock block;
    block.set("_Size", 1.0f);
    buffer->draw_renderer(shown, own);
    buffer->draw_mesh(quad(), Matrix4x4(1), own, 0, kAllPasses, &block);

    own->set("_Color", Vector4(2));
    block.set("_Size", 2.0f);
    shown->transform().set_position({7, 0, 0});
    shown->set_enabled(false);
    Graphics::run(*buffer);
    const auto draws = recorder.draws();
    ASSERT_EQ(draws.size(), 2u);
    EXPECT_EQ(draws[0].get<Vector4>("_Color").x, 2);
    // Column 3 of the matrix holds the translation.
    EXPECT_EQ(draws[0].places[0][3].x, 7);
    EXPECT_EQ(draws[1].get<float>("_Size"), 1);
}

// An odd number of negative scales mirrors a thing and turns its triangles round, so the culled
// side is swapped. The four scales give plain, mirrored, mirrored, plain. Only neighbors of the
// same kind join, hence draws of 1, 2 and 1; the two plain ones stay apart because the order is
// kept.
TEST_F(Commands, MirroredThingsKeepTheirFacesAndJoinOnlyTheirLike) {
    Material* const many = material("many");
    many->set_instancing(true);
    for (const Vector3 scale : {Vector3(1), {-1, 1, 1}, {1, 1, -2}, {-1, -1, 1}}) {
        MeshRenderer* const shown = show(many);
        shown->transform().set_local_scale(scale);
        buffer->draw_renderer(shown, many);
    }
    const auto culled = [&] {
        recorder.clear();
        Graphics::run(*buffer);
        std::vector<std::pair<std::size_t, Cull>> draws;
        for (const auto& draw : recorder.draws())
            draws.emplace_back(draw.places.size(), Cull(draw.state[Setting::kCull]));
        return draws;
    };
    const std::pair one{std::size_t(1), Cull::kBack}, two{std::size_t(2), Cull::kFront};
    EXPECT_THAT(culled(), testing::ElementsAre(one, two, one));
    // Inverting swaps the side once more, so the mirrored pair is back at kBack.
    Graphics::set_inverted_culling(true);
    EXPECT_EQ(culled()[1].second, Cull::kBack);
}

// Each command lacks something by the time it runs: a destroyed renderer, material or source, no
// material at all, or a pass number 5 that the shader does not have. Such a command is passed over
// without a draw.
TEST_F(Commands, SkipWhatIsGone) {
    MeshRenderer* shown = show(material("red"));
    Material* lost = material("lost");
    RenderTexture* target = picture();
    buffer->draw_renderer(shown, material("kept"));
    buffer->draw_mesh(quad(), Matrix4x4(1), lost);
    buffer->copy(target, RenderTarget::camera());
    buffer->draw_mesh(quad(), Matrix4x4(1), nullptr);
    buffer->draw_mesh(quad(), Matrix4x4(1), material("last"), 0, 5);
    destroy_now(&shown->object());
    destroy_now(lost);
    destroy_now(target);
    Graphics::run(*buffer);
    EXPECT_EQ(drawn(), Names{});
}

TEST_F(Commands, SetGlobalsInTheirOrder) {
    Material* wide = material("wide");
    for (const float radius : {1.0f, 2.0f}) {
        buffer->set("_Radius", radius);
        buffer->draw_mesh(quad(), Matrix4x4(1), wide);
    }
    // Recording alone must not touch the globals; they change during the run, between the draws,
    // and the last value stays behind.
    EXPECT_EQ(shader_globals().find("_Radius"), nullptr);
    Graphics::run(*buffer);
    EXPECT_EQ(recorder.draws()[0].get<float>("_Radius"), 1);
    EXPECT_EQ(recorder.draws()[1].get<float>("_Radius"), 2);
    EXPECT_EQ(shader_globals().get<float>("_Radius"), 2);
}

TEST_F(Commands, ACopysSourceIsItsMainTexture) {
    RenderTexture* from = picture();
    RenderTexture* to = picture(4, 4);
    Material* blur = material("blur");
    // The source of the copy has to win over a main texture that the material brings along.
    blur->set("_MainTex", plain_texture(PlainTexture::kBlack));
    buffer->copy(from, to, blur, 0);
    buffer->copy(RenderTarget(from).depth(), to);
    Graphics::run(*buffer);
    const auto draws = recorder.draws();
    EXPECT_EQ(draws[0].get<Texture*>("_MainTex"), from);
    EXPECT_EQ(draws[0].targets.color, to);
    EXPECT_EQ(draws[0].get<Matrix4x4>("_ViewProjection"), Matrix4x4(1));
    EXPECT_TRUE(draws[1].source_depth);
    // A copy leaves its destination set as the current target.
    EXPECT_EQ(Graphics::target().color, to);
}

TEST_F(Commands, TemporariesKeepTheirContentsToTheFramesEnd) {
    Camera* eye = camera();
    eye->set_target(picture(64, 32));
    buffer->take_temporary("_Half", {32, 16});
    // Sizes of -1 stand for the camera's own size, here 64 by 32.
    buffer->take_temporary("_Same", {-1, -1});
    buffer->copy(RenderTarget::camera(), "_Half");
    buffer->set("_Alias", RenderTarget("_Half"));
    buffer->set("_Lasting", RenderTarget::camera());
    // Given back, but still read below. "_Next" has the same size and must not receive the same
    // texture, or the copy would read from what it writes.
    buffer->give_back_temporary("_Half");
    buffer->take_temporary("_Next", {32, 16});
    buffer->copy("_Half", "_Next");
    // The active target is the destination of the copy before, which is "_Next".
    buffer->copy(RenderTarget::active(), RenderTarget::camera());
    eye->add_commands(CameraEvent::kBeforeEffects, buffer);
    eye->render();

    const auto draws = recorder.draws();
    ASSERT_EQ(draws.size(), 3u);
    EXPECT_EQ(draws[0].source, eye->target());
    const Texture* half = draws[0].targets.color;
    EXPECT_EQ(draws[1].source, half);
    EXPECT_NE(draws[1].targets.color, half);
    EXPECT_EQ(draws[2].source, draws[1].targets.color);
    EXPECT_EQ(draws[2].targets.color, eye->target());
    EXPECT_EQ(draws[2].get<Texture*>("_Half"), half);
    EXPECT_EQ(draws[2].get<Texture*>("_Alias"), half);
    // Globals that point at temporaries vanish after the frame, the alias included. "_Lasting"
    // points at the camera's target and remains.
    EXPECT_EQ(shader_globals().find("_Half"), nullptr);
    EXPECT_EQ(shader_globals().find("_Alias"), nullptr);
    EXPECT_EQ(shader_globals().get<Texture*>("_Lasting"), eye->target());
    Texture* same = draws[2].get<Texture*>("_Same");
    EXPECT_EQ(same->width(), 64);
    EXPECT_EQ(RenderTexture::take({64, 32}), same);  // all of them are back in the pool
}

}  // namespace
