#include "engine/scene/frame.h"
#include "engine/scene/routine.h"
#include "stage.h"

// Of the address sanitizer, which tests are built with; g++ comes without the header.
extern "C" int __sanitizer_install_malloc_and_free_hooks(void (*on_allocation)(const volatile void*,
                                                                               std::size_t),
                                                         void (*on_release)(const volatile void*));

using namespace engine;

namespace {

int allocations = 0;
bool counting = false;

void on_allocation(const volatile void*, std::size_t) { allocations += counting; }
void on_release(const volatile void*) {}

class Spinner : public Component {
public:
    void start() override { start_routine(Spin()); }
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
    ASSERT_GT(__sanitizer_install_malloc_and_free_hooks(on_allocation, on_release), 0);
    Graphics::set_device(nullptr);  // one that keeps nothing
    PropertyBlock block;
    block.set("_Place", Matrix4x4(2));
    for (int i = 0; i < 50; ++i) {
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
        buffer->clear();
        buffer->take_temporary("_Half", {64, 64});
        buffer->set("_Place", Matrix4x4(float(number)));
        buffer->copy(RenderTarget::camera(), "_Half", blur);
        buffer->draw_mesh(quad(), Matrix4x4(1), blur, 0, 0, &block);
        blur->set("_Radius", float(number));
        Frame::run();
    };
    for (int i = 0; i < 3; ++i) frame(i);
    counting = true;
    frame(3);
    counting = false;
    EXPECT_EQ(allocations, 0);
}

}  // namespace
