/*
 * Draws a scene of fifty moving objects with a camera, a command buffer and property blocks, and
 * checks that a frame allocates no memory once a few have run. Stage supplies the objects and
 * materials, Spinner keeps a routine going on each object, and Frame::run drives it all.
 */
#include "engine/object/describe.h"
#include "engine/scene/frame.h"
#include "engine/scene/routine.h"
#include "stage.h"
#include "tests/support/allocations.h"

using namespace engine;

namespace {

class Spinner : public Component {
public:
    void start() override { start_routine(Spin()); }
    // Waits twice in each round, so the routine is resumed both at a frame's start and at its end,
    // and both ways of waiting are measured.
    Routine Spin() {
        while (true) {
            transform().rotate(kUp, 1);
            co_await next_frame();
            co_await end_of_frame();
        }
    }
    static void describe(Describe<Spinner>& c) { c.base<Component>(); }
};

using SteadyFrame = Stage;

TEST_F(SteadyFrame, NeedsNoNewMemory) {
    Graphics::set_device(nullptr);  // one that keeps nothing
    PropertyBlock block;
    block.set("_Place", Matrix4x4(2));
    for (int i = 0; i < 50; ++i) {
        // Queues alternate between 2000 and 3000 while the distance grows from 3 to 52, which
        // gives the sorting real work.
        MeshRenderer* shown = show(material("thing", i % 2 ? 2000 : 3000), {0, 0, 3 + i});
        shown->set_property_block(&block);
        shown->object().add_component<Spinner>();
    }
    auto buffer = std::make_shared<CommandBuffer>();
    Camera* eye = camera();
    eye->depth_texture = true;
    eye->add_commands(CameraEvent::kBeforeEffects, buffer);
    Material* blur = material("blur");
    const auto frame = [&](int number) {
        // The buffer is emptied and filled again in each frame, so refilling it counts towards the
        // measurement too.
        buffer->clear();
        buffer->take_temporary("_Half", {64, 64});
        buffer->set("_Place", Matrix4x4(float(number)));
        buffer->copy(RenderTarget::camera(), "_Half", blur);
        buffer->draw_mesh(quad(), Matrix4x4(1), blur, 0, 0, &block);
        blur->set("_Radius", float(number));
        Frame::run();
    };
    // The first frames start the routines and let lists and pools grow to their size. They come
    // before the skip, so they run in builds that cannot count as well.
    for (int i = 0; i < 3; ++i) frame(i);
    if (!allocations_are_counted()) GTEST_SKIP() << "needs a sanitizer";
    EXPECT_EQ(allocations_of([&] { frame(3); }), 0);
}

}  // namespace
