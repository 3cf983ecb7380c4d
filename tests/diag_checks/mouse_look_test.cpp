#include "diag/checks/mouse_look.h"

#include "engine/application/time.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/object/describe.h"
#include "engine/scene/scene.h"
#include "tests/support/player.h"
#include "ui/toolkit/input/ui_camera.h"
#include "ui/toolkit/input/ui_input.h"

namespace client {
namespace {

using engine::Time;

constexpr Vector3 kHome{1, 2, 3};

// Places its camera in every frame, as games do.
class Director : public engine::Component {
public:
    void update() override {
        transform().set_position(kHome);
        transform().set_rotation(engine::kNoRotation);
    }
    static void describe(engine::Describe<Director>& c) { c.base<Component>(); }
};

class FreeCamera : public PlayerTest {
public:
    FreeCamera() : look(SceneObject::create("look")->add_component<MouseLook>()) { frame(); }

    static Camera* add_camera() {
        SceneObject* const object = SceneObject::create("eye");
        object->set_tag("MainCamera");
        object->add_component<Director>();
        return object->add_component<Camera>();
    }
    Vector3 place() const { return eye->transform().position(); }
    float yaw() const { return eye->transform().euler_angles().y; }
    void hold(Key which, double seconds, int frames_a_second) {
        Input::press(which, true);
        frames(int(seconds * frames_a_second), 1.0 / frames_a_second);
        Input::press(which, false);
        frame();
    }

    Ref<Camera> eye = add_camera();
    Ref<MouseLook> look;
};

TEST_F(FreeCamera, FliesWhileTheGameStandsStillAndAsFarAtAnyFrameRate) {
    Time::set_scale(0);
    const std::pair<char, Vector3> ways[]{{'w', {0, 0, 1}}, {'s', {0, 0, -1}}, {'a', {-1, 0, 0}},
                                          {'d', {1, 0, 0}}, {'e', {0, 1, 0}},  {'q', {0, -1, 0}}};
    for (const int frames_a_second : {64, 16}) {
        for (const auto& [letter, way] : ways) {
            const Vector3 before = place();
            hold(Key(letter), 1, frames_a_second);
            EXPECT_LT(glm::distance(place() - before, way * 8.0f), 0.01f) << letter;
        }
    }
    // An effect's own camera, which stays with it.
    auto* const copy = SceneObject::create()->add_component<Camera>();
    copy->copy_from(*eye);
    hold(Key('d'), 1, 16);
    copy->transform().set_position(place());
    EXPECT_EQ(copy->view(), eye->view());
    look->set_enabled(false);
    frame();
    EXPECT_EQ(place(), kHome);
    EXPECT_EQ(eye->world_to_viewport(kHome + engine::kForward).x, 0.5f);
}

TEST_F(FreeCamera, TurnsWithTheMouseWhileItsRightButtonIsHeld) {
    point({300, 0});
    EXPECT_EQ(yaw(), 0);
    mouse(true, 1);
    point({480, 0});  // a quarter of the screen's height
    EXPECT_NEAR(yaw(), 45, 0.01f);
    Input::move_pointer(on_screen({660, 0}));
    mouse(false, 1);
    EXPECT_NEAR(yaw(), 90, 0.01f);
    point({0, 0});
    EXPECT_NEAR(yaw(), 90, 0.01f);

    mouse(true, 1);
    point({0, 2000});
    EXPECT_NEAR(eye->transform().forward().y, 1, 0.001f);
    Input::let_go();  // the window has lost the focus
    frame();
    point({500, 0});
    EXPECT_NEAR(eye->transform().forward().y, 1, 0.001f);
}

TEST_F(FreeCamera, LeavesTypingAndOtherCamerasAlone) {
    UICamera::set_selectedObject(&add_target<UIInput>()->object());
    hold(Key('w'), 0.5, 64);
    EXPECT_EQ(place(), kHome);
    UICamera::set_selectedObject(nullptr);
    hold(Key('w'), 0.5, 64);
    EXPECT_NE(place(), kHome);
    engine::Scene::name = "the next map";
    frame();
    EXPECT_EQ(place(), kHome);

    hold(Key('w'), 0.5, 64);
    const Ref<Camera> before = std::exchange(eye, nullptr);
    before->object().set_active(false);
    frame();
    eye = add_camera();
    frame();
    EXPECT_EQ(place(), kHome);
    before->object().set_active(true);
    frame();
    EXPECT_EQ(before->transform().position(), kHome);
}

}  // namespace
}  // namespace client
