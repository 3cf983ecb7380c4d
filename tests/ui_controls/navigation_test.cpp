/*
 * Checks how the keyboard and a controller move between controls. Navigation either searches by
 * position or follows explicit links, and key bindings turn a key into presses and clicks. The
 * tests place controls on the screen, send keys or axis values, and read the target, the current
 * hover or the selection. Selection and controller hover are separate states here and are read
 * separately.
 */
#include "engine/physics/collider.h"
#include "tests/ui_controls/controls_fixture.h"
#include "ui/toolkit/controls/navigation/ui_key_binding.h"
#include "ui/toolkit/controls/navigation/ui_key_navigation.h"
#include "ui/toolkit/controls/relays/ui_event_trigger.h"
#include "ui/toolkit/input/ui_input.h"

namespace client {
namespace {

using Navigation = ControlsTest;
using Constraint = UIKeyNavigation::Constraint;

TEST_F(Navigation, FindsTheNearestWithinFortyFiveDegrees) {
    UIKeyNavigation* const from = control<UIKeyNavigation>();
    control<UIKeyNavigation>({120, 100});
    // The control at (120, 100) lies further sideways than up, so it is outside the angle. The one
    // at (-101, 101) is exactly on the limit and still counts.
    EXPECT_EQ(from->GetUp(), nullptr);
    UIKeyNavigation* const diagonal = control<UIKeyNavigation>({-101, 101});
    EXPECT_EQ(from->GetUp(), &diagonal->object());
    UIKeyNavigation* const straight = control<UIKeyNavigation>({0, 200});  // sideways counts twice
    // The plain distance would prefer the diagonal, about 143 against 200, but its doubled
    // sideways part alone is already 202.
    EXPECT_EQ(from->GetUp(), &straight->object());
    // An invisible control is no candidate, and neither is one with the Explicit constraint, so
    // nothing is left above.
    straight->object().component<UIWidget>()->set_alpha(0);
    diagonal->constraint = Constraint::Explicit;
    EXPECT_EQ(from->GetUp(), nullptr);

    EXPECT_NE(from->GetRight(), nullptr);
    from->constraint = Constraint::Vertical;
    EXPECT_EQ(from->GetRight(), nullptr);
    // An explicit link overrides both the constraint and the position, as its target lies to the
    // left. It is ignored once the target's collider is off.
    from->onRight = &diagonal->object();
    EXPECT_EQ(from->GetRight(), &diagonal->object());
    diagonal->object().component<engine::Collider>()->set_enabled(false);
    EXPECT_EQ(from->GetRight(), nullptr);
}

TEST_F(Navigation, TheControllerMovesTheHoverAndTabTheSelection) {
    UICamera::eventHandler()->useController = true;
    UIKeyNavigation *const left = control<UIKeyNavigation>({-400, 0}),
                           *const middle = control<UIKeyNavigation>({-200, 0}),
                           *const right = control<UIKeyNavigation>({200, 0});
    left->startsSelected = true;
    // The component was enabled before `startsSelected` was set, so it has to be enabled again to
    // act on it.
    left->set_enabled(false), left->set_enabled(true);
    UICamera::GetAxis = [](std::string_view name) { return name == "Horizontal" ? 1.0f : 0.0f; };
    frame();
    EXPECT_EQ(UIKeyNavigation::current(), middle);
    // The axis is still held, and 0.3 seconds later the hover moves on by one more control.
    frame(0.3);
    EXPECT_EQ(UIKeyNavigation::current(), right);
    // The axis must be let go before the keyboard part, or it would keep moving the hover.
    UICamera::GetAxis = nullptr;

    tap({-400, 0});
    strike(Key::kTab);
    EXPECT_EQ(UICamera::selectedObject(), &middle->object());
    key(Key::kLeftShift, true), strike(Key::kTab);
    EXPECT_EQ(UICamera::selectedObject(), &left->object());
}

TEST_F(Navigation, TabGoesFromOneFieldToTheNextAndNoFurther) {
    UIInput* const third = control<UIInput>({0, -200});
    UIInput* const second = control<UIInput>({0, 0});
    second->selectOnTab = &third->object();
    control<UIInput>({0, 200})->selectOnTab = &second->object();
    frame(), tap({0, 200});
    // One strike may move just one field: the newly selected second field must not take the same
    // key and pass the selection to the third.
    strike(Key::kTab);
    EXPECT_TRUE(second->isSelected());
    strike(Key::kTab);
    EXPECT_TRUE(third->isSelected());
}

TEST_F(Navigation, OlderLinksBecomeNewOnes) {
    SceneObject* const menu = layout(R"({"id": "menu",
        "components": [{"class": "UIButtonKeys", "selectOnUp": {"object": "other"}}],
        "children": [{"name": "other", "id": "other", "components": [{"class": "UIButtonKeys"}]}]})");
    expose("keys", menu->component<UIButtonKeys>());
    // The stored `selectOnUp` moves to `onUp` and is emptied. Both objects count as
    // UIKeyNavigation, hence a list of 2.
    EXPECT_EQ(lua("keys.onUp.name, keys.selectOnUp, #UIKeyNavigation.list"), "other, nil, 2");
}

TEST_F(Navigation, ABoundKeyNeedsItsModifierOnlyToPress) {
    UIKeyBinding* const binding = control<UIKeyBinding>({300, 0});
    binding->keyCode = Key('s');
    binding->modifier = UIKeyBinding::Modifier::Control;
    binding->action = UIKeyBinding::Action::All;
    auto* const ear = binding->object().add_component<UIEventTrigger>();
    listen(ear->onPress, "press"), listen(ear->onRelease, "release");
    listen(ear->onClick, "click"), listen(ear->onSelect, "select");
    EXPECT_TRUE(UIKeyBinding::IsBound(Key('s')));

    strike(Key('s'));
    EXPECT_THAT(news(), IsEmpty());
    key(Key::kRightControl, true), key(Key('s'), true);
    // Control is let go before the key. The release and the click must still arrive, or the
    // control would stay pressed.
    key(Key::kRightControl, false), key(Key('s'), false);
    EXPECT_THAT(news(), ElementsAre("press", "release", "click", "select"));

    // Disabling takes the binding out of what IsBound searches, so the key is free again.
    binding->set_enabled(false);
    EXPECT_FALSE(UIKeyBinding::IsBound(Key('s')));
}

}  // namespace
}  // namespace client
