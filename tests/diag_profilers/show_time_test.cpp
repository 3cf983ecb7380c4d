/*
 * Puts a timer component on a sphere in front of a camera and moves the pointer over it,
 * collecting what is logged in each frame. It checks that the spring bone time starts from zero in
 * a frame, that the instance goes away with its object, and which pointer events are noted.
 */
#include "diag/profilers/show_time.h"

#include "engine/application/device.h"
#include "engine/application/input.h"
#include "engine/application/log.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/physics/collider.h"
#include "engine/scene/scene_object.h"
#include "model/springbone/spring_bone_controller.h"
#include "tests/support/client_fixture.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

using engine::Input;
using engine::SceneObject;

struct SpringBoneTime : ClientTest {
    SpringBoneTime() {
        // The sphere lies straight ahead at the middle of the screen, so x from 50 to 52 hits it
        // and x from 0 to 2 misses.
        engine::Screen::set_size(100, 100);
        camera.set_tag("MainCamera");
        camera.add_component<engine::Camera>();
        home.transform().set_position({0, 0, 10});
        home.add_component<engine::SphereCollider>()->set_radius(2);
        // In front of it: the pointer's ray goes through.
        SceneObject& glass = *SceneObject::create("glass");
        glass.transform().set_position({0, 0, 5});
        glass.add_component<engine::BoxCollider>();
        listener = engine::log_messages().add(
            [this](engine::LogKind, const std::string& line) { lines.push_back(line); });
    }
    // The callback holds a pointer to this fixture, so it must be gone before the fixture is.
    ~SpringBoneTime() override { engine::log_messages().remove(listener); }

    Lines frame_with_pointer(float x) {
        lines.clear();
        Input::move_pointer({x, 50});
        frame();
        return lines;
    }

    SceneObject& camera = *SceneObject::create("camera");
    SceneObject& home = *SceneObject::create("time");
    // Needs home, which is therefore declared above it; both exist before the constructor body
    // adds the collider.
    ShowTime& time = *home.add_component<ShowTime>();
    int listener;
    Lines lines;
};

TEST_F(SpringBoneTime, BeginsAnewInEachFrame) {
    EXPECT_EQ(ShowTime::GetInstance(), &time);
    SpringBoneController::mUpdateTotalTime = 5;
    frame();
    EXPECT_EQ(SpringBoneController::mUpdateTotalTime, 0);
    destroy(&home);
    frame();
    EXPECT_EQ(ShowTime::GetInstance(), nullptr);
}

TEST_F(SpringBoneTime, NotesThePointerOnItsCollider) {
    // Entering is logged once, on the frame the pointer arrives. Dragging is logged in each frame
    // from a press on the collider until the release, even at x = 0. A press that began beside it
    // starts no drag, so coming back to 50 while still pressed logs the entry alone.
    const std::string enters = "oooooooooooooo", drags = "kkkkkkkkkkkkkkkkkk";
    EXPECT_THAT(frame_with_pointer(0), IsEmpty());
    EXPECT_THAT(frame_with_pointer(50), ElementsAre(enters));
    EXPECT_THAT(frame_with_pointer(51), IsEmpty());
    Input::press_mouse(0, true);
    EXPECT_THAT(frame_with_pointer(52), ElementsAre(drags));
    EXPECT_THAT(frame_with_pointer(0), ElementsAre(drags)) << "it is held on to";
    Input::press_mouse(0, false);
    EXPECT_THAT(frame_with_pointer(1), IsEmpty());
    Input::press_mouse(0, true);
    EXPECT_THAT(frame_with_pointer(2), IsEmpty()) << "it is pressed beside";
    EXPECT_THAT(frame_with_pointer(50), ElementsAre(enters));
}

}  // namespace
}  // namespace client
