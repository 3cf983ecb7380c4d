/*
 * Drives drag and spring components with simulated touches and a script, then compares places and
 * sizes with worked limits. Presses, moves and lifts must come in that order, as a drag lives
 * between them; springs need further frames before their end place can be checked.
 */
#include "engine/application/time.h"
#include "engine/graphics/cameras/camera.h"
#include "tests/ui_controls/controls_fixture.h"
#include "ui/toolkit/controls/dragging/ui_drag_drop.h"
#include "ui/toolkit/controls/dragging/ui_drag_object.h"
#include "ui/toolkit/controls/dragging/ui_drag_resize.h"
#include "ui/toolkit/controls/dragging/ui_draggable_camera.h"
#include "ui/toolkit/input/ui_event_listener.h"

namespace client {
namespace {

using Dragging = ControlsTest;

float away(const engine::Component* thing, Vector2 from) {
    return glm::distance(Vector2(thing->transform().local_position()), from);
}

TEST_F(Dragging, AnObjectFollowsOneFingerAndSpringsBackIntoItsPanel) {
    auto* const panel = add<UIPanel>();
    panel->set_clipping(UIPanel::Clipping::ConstrainButDontClip);
    panel->SetRect(0, 0, 400, 400);
    // A 100 x 100 widget in a panel of 400 x 400 can have its centre no further out than 150.
    auto* const dragged =
        add_target<UIWidget>({0, 0}, panel)->object().add_component<UIDragObject>();
    dragged->target = &dragged->transform();
    dragged->dragMovement = {1, 0.5f, 0};
    dragged->restrictWithinPanel = true;
    // The spring back has to run though game time stands still.
    engine::Time::set_scale(0);

    press({0, 0});
    move({300, 100});
    // A second finger on the object must not move it: only the first one is followed, at half
    // speed vertically, so 100 gives 50.
    press({300, 50}, 1), move({0, 0}, 1), lift({0, 0}, 1);
    EXPECT_LT(away(dragged, {300, 50}), 0.1f);
    lift({300, 100});
    EXPECT_GT(away(dragged, {150, 50}), 100);
    frames(3, 1);
    EXPECT_LT(away(dragged, {150, 50}), 0.1f);

    dragged->dragEffect = DragEffect::None;
    press({150, 50});
    move({-500, 50});
    EXPECT_LT(away(dragged, {-150, 50}), 0.1f);
}

TEST_F(Dragging, AnItemStaysInItsPlaceAndItsContainerHearsOfTheDrop) {
    SceneObject* const bag = layout(R"({"components": [{"class": "UIDragDropRoot"}], "children": [
        {"name": "sword", "components": [{"class": "UIWidget"},
            {"class": "BoxCollider", "size": [100, 100, 0]},
            {"class": "UIDragDropItem", "cloneOnDrag": true}]},
        {"name": "slot", "position": [300, 0, 0], "components": [{"class": "UIWidget"},
            {"class": "BoxCollider", "size": [100, 100, 0]}, {"class": "UIDragDropContainer"}]}]})");
    SceneObject &sword = child(bag, "sword"), &slot = child(bag, "slot");
    UIEventListener::Get(&slot)->onDrop = [this](SceneObject*, SceneObject* dropped) {
        heard.push_back(dropped->name());
    };
    frames(2);
    EXPECT_EQ(UIDragDropRoot::root.get(), &bag->transform());
    EXPECT_EQ(slot.component<UIDragDropContainer>()->reparentTarget.get(), &slot.transform());

    drag({0, 0}, {300, 0});
    EXPECT_THAT(news(), ElementsAre("sword"));
    // The clone was what moved and was dropped under the same name; it is gone again and the bag
    // has its two children.
    EXPECT_EQ(bag->transform().children().size(), 2u);
    EXPECT_EQ(sword.transform().local_position(), Vector3(0));
    drag({0, 0}, {150, 0});
    EXPECT_THAT(news(), IsEmpty());

    press({0, 0}), move({300, 0});
    // Losing the dragged item under the finger ends the drag, so the lift tells of no drop and no
    // drag stays counted.
    engine::destroy_now(&sword);
    lift({300, 0});
    EXPECT_THAT(news(), IsEmpty());
    EXPECT_EQ(UICamera::dragCount(), 0);
}

TEST_F(Dragging, AHandleResizesWithinItsLimits) {
    auto* const handle = control<UIDragResize>();
    UIWidget* const window = add<UIWidget>();
    handle->target = window;
    handle->maxWidth = 160;
    press({0, 0});
    move({50, 0});
    // The first move only starts the drag, so the width is 100 + 200, held to 160, and 40
    // downwards adds to the height. Sizes are taken from the start, not from the last result: at
    // 70 the width is 100 + 20.
    move({250, -40});
    EXPECT_EQ(window->localSize(), Vector2(160, 140));
    move({70, 300});
    EXPECT_EQ(window->localSize(), Vector2(120, 100));
    // The left edge stays, so 20 more width shifts the centre by 10.
    EXPECT_LT(away(window, {10, 0}), 0.1f);
}

TEST_F(Dragging, ACameraStaysWithinItsBounds) {
    auto* const map = control<UIDragCamera>();
    map->object().component<UIWidget>()->SetDimensions(1480, 720);
    auto* const eye = camera->object().add_component<UIDraggableCamera>();
    eye->rootForBounds = &map->transform();
    eye->smoothDragStart = false;
    map->draggableCamera = eye;
    press({0, 0});
    move({-300, 0});
    EXPECT_LT(away(eye, {300, 0}), 0.1f);
    lift({-300, 0});
    // The view is 1280 wide, which leaves (1480 - 1280) / 2 = 100 of travel to each side.
    frames(10, 0.5);
    EXPECT_LT(away(eye, {100, 0}), 0.1f);

    add<UIDraggableCamera>();
    frame();
    EXPECT_EQ(logged(" needs the 'Root For Bounds' parameter to be set"), 1);
}

TEST_F(Dragging, ScriptsSendThingsOnASpring) {
    UIWidget* const card = add<UIWidget>();
    expose("card", &card->object());
    lua(R"(spring = SpringPosition.Begin(card, {x = 0, y = 200, z = 0}, 10)
        spring.onFinished = function() arrived = SpringPosition.current == spring end)");
    frame(0.1);
    // At strength 10 each millisecond takes 1% of the remaining way: 200 * 0.99^100 is about 73
    // after 0.1 seconds.
    EXPECT_NEAR(away(card, {0, 200}), 200 * std::pow(0.99f, 100), 0.01f);
    frames(40);
    EXPECT_EQ(away(card, {0, 200}), 0);
    EXPECT_EQ(lua("arrived, spring.enabled, SpringPosition.current"), "true, false, nil");
}

}  // namespace
}  // namespace client
