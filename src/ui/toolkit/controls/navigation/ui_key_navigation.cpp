/*
 * Moves the hover or the selection between objects by direction keys, Tab and clicks. The enabled
 * stops are kept in a shared list, and Get() searches it for the best one in a direction. GetLeft
 * and its like first try the link named for them and then that search; OnNavigate uses one of
 * them, and OnKey tries them in turn. UIButtonKeys turns its older links into the newer ones
 * before it joins the list.
 */
#include "ui/toolkit/controls/navigation/ui_key_navigation.h"

#include "engine/application/time.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/object/describe.h"
#include "engine/reset.h"
#include "ui/toolkit/controls/camera_view.h"
#include "ui/toolkit/controls/selection/ui_popup_list.h"
#include "ui/toolkit/input/ui_camera.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_widget.h"

namespace client {
namespace {

using engine::Key;

// Seen from a stop that looks right, a way of (100, 50) has a cosine of about 0.894 and passes,
// while (50, 100) has 0.447 and fails. The value is a shade below the true cosine, so that an
// exact diagonal passes for both of its directions.
constexpr float kLeastAlignment = 0.707f;  // the cosine of 45 degrees

// Shared by all stops and not kept in each, since the first step of a stroke may move the
// selection, and the second call may then reach another stop.
std::uint32_t tabbed_in_frame = 0;
const engine::Reset reset{tabbed_in_frame};

// On the screen, where a UI camera draws it; else in the world.
Vector3 center_of(SceneObject& object) {
    auto* const widget = object.component<UIWidget>();
    // An object without a widget is measured from its own origin.
    const Vector3 center = widget ? widget->localCenter() : Vector3(0);
    UICamera* const events = UICamera::FindCameraForLayer(object.layer());
    if (!events) return object.transform().point_to_world(center);
    Camera& camera = *events->cachedCamera();
    // Each point goes in with a depth of 0, so that stops are compared by their place on the
    // screen and not by how deep they lie.
    return camera.viewport_to_screen({place_in_view(camera, object.transform(), center), 0});
}

}  // namespace

constinit ChangingList<UIKeyNavigation> UIKeyNavigation::enabled_ones_{&UIKeyNavigation::place_};

std::vector<UIKeyNavigation*> UIKeyNavigation::list() { return enabled_ones_.members(); }

UIKeyNavigation* UIKeyNavigation::current() {
    const SceneObject* const hovered = UICamera::hoveredObject();
    return hovered ? hovered->component<UIKeyNavigation>() : nullptr;
}

bool UIKeyNavigation::isColliderEnabled() const { return has_enabled_collider(&object()); }

void UIKeyNavigation::enable() {
    enabled_ones_.add(this);
    // The first hover waits for start(); after that, each enabling takes it here.
    if (mStarted) take_hover();
}

void UIKeyNavigation::start() {
    mStarted = true;
    take_hover();
}

void UIKeyNavigation::disable() { enabled_ones_.remove(this); }

void UIKeyNavigation::take_hover() {
    if (startsSelected && isColliderEnabled()) UICamera::set_hoveredObject(&object());
}

SceneObject* UIKeyNavigation::GetLeft() { return neighbour(onLeft, {-1, 0}); }
SceneObject* UIKeyNavigation::GetRight() { return neighbour(onRight, {1, 0}); }
SceneObject* UIKeyNavigation::GetUp() { return neighbour(onUp, {0, 1}); }
SceneObject* UIKeyNavigation::GetDown() { return neighbour(onDown, {0, -1}); }

SceneObject* UIKeyNavigation::neighbour(const Ref<SceneObject>& named, Vector2 direction) {
    // A usable named link wins over the constraint, even over Explicit: the constraint limits only
    // the search below.
    if (WDGTTools::GetActive(named.get()) && has_enabled_collider(named.get())) return named.get();
    const bool sideways = direction.x != 0;
    const Constraint across = sideways ? Constraint::Vertical : Constraint::Horizontal;
    // Vertical bars the search to the left and right, and Horizontal bars it up and down.
    if (constraint == across || constraint == Constraint::Explicit) return nullptr;
    // The distance across the direction counts double, which favours stops in line. To the right,
    // one at (100, 40) weighs 100² + 80² = 16,400 and loses to one at (120, 0) with 14,400, though
    // it is nearer.
    return Get({direction, 0}, sideways ? 1 : 2, sideways ? 2 : 1);
}

SceneObject* UIKeyNavigation::Get(Vector3 direction, float x, float y) {
    // The direction is turned with the object, so a rotated stop searches along its own axes.
    const Vector3 heading = transform().direction_to_world(direction), from = center_of(object());
    SceneObject* nearest = nullptr;
    float least = FLT_MAX;
    for (const Ref<UIKeyNavigation> other : list()) {
        if (!other || other.get() == this || other->constraint == Constraint::Explicit) continue;
        const auto* const widget = other->object().component<UIWidget>();
        // A widget that is fully transparent is no stop, but an object without a widget still can
        // be.
        if (!other->isColliderEnabled() || (widget && widget->alpha() == 0)) continue;
        const Vector3 way = center_of(other->object()) - from;
        // Two stops with the same centre give a zero way, which normalizes to NaN. The comparison
        // is then false and its negation skips the stop; a plain `<` would let it through.
        if (!(glm::dot(heading, glm::normalize(way)) >= kLeastAlignment)) continue;
        const Vector3 weighted = transform().direction_to_local(way) * Vector3(x, y, 1);
        // With `<=`, the later of two equally near stops in the list wins.
        if (const float distance = glm::dot(weighted, weighted); distance <= least) {
            least = distance;
            nearest = &other->object();
        }
    }
    return nearest;
}

void UIKeyNavigation::OnNavigate(Key key) {
    // While a popup list is open, the directions leave the hover where it is.
    if (!enabled() || UIPopupList::isOpen()) return;
    SceneObject* const next = key == Key::kUp      ? GetUp()
                              : key == Key::kDown  ? GetDown()
                              : key == Key::kRight ? GetRight()
                              : key == Key::kLeft  ? GetLeft()
                                                   : nullptr;
    // Another key, or a direction that leads nowhere, gives null and keeps the hover.
    if (next) UICamera::set_hoveredObject(next);
}

void UIKeyNavigation::OnKey(Key key) {
    using N = UIKeyNavigation;
    // The order in which Tab tries the directions: on to the right first, then down. Shift runs
    // through them in reverse, so that it tends to lead back.
    static constexpr std::array kForward{&N::GetRight, &N::GetDown, &N::GetUp, &N::GetLeft};
    static constexpr std::array kBack{&N::GetLeft, &N::GetUp, &N::GetDown, &N::GetRight};
    if (!enabled() || key != Key::kTab) return;
    // One stroke comes from the camera and from an input field, and makes one step.
    const std::uint32_t now = engine::Time::frame();
    // The first call for a stroke stores the frame and goes on; a second in that frame finds its
    // own number and returns. A call that comes while key_down is false, as for a key that is
    // held, isn't counted and makes its step.
    if (UICamera::key_down(key) && std::exchange(tabbed_in_frame, now) == now) return;
    // A named onTab is taken with or without shift. Once there is a next one, the loop below
    // searches no further.
    SceneObject* next = onTab.get();
    for (const auto find : UICamera::shift_held() ? kBack : kForward) {
        if (!next) next = (this->*find)();
    }
    if (next) UICamera::set_selectedObject(next);
}

void UIKeyNavigation::OnClick() {
    if (enabled() && WDGTTools::GetActive(onClick.get()))
        UICamera::set_hoveredObject(onClick.get());
}

void UIKeyNavigation::describe(engine::Describe<UIKeyNavigation>& c) {
    using N = UIKeyNavigation;
    using enum Constraint;
    c.base<Component>()
        .enumeration<Constraint>("Constraint", {{"None", None},
                                                {"Vertical", Vertical},
                                                {"Horizontal", Horizontal},
                                                {"Explicit", Explicit}})
        .property<&N::list>("list")
        .property<&N::current>("current")
        .property<&N::isColliderEnabled>("isColliderEnabled")
        .function<&N::GetLeft>("GetLeft")
        .function<&N::GetRight>("GetRight")
        .function<&N::GetUp>("GetUp")
        .function<&N::GetDown>("GetDown")
        .operation<&N::OnKey>("OnKey", "key")
        .operation<&N::OnNavigate>("OnNavigate", "key")
        .handler<&N::OnClick>("OnClick")
        .function<[](N& self, Vector3 direction, std::optional<float> x, std::optional<float> y) {
            // Weights that a script leaves out are 1, which gives the plain distance, whereas
            // GetLeft and its like double the one across.
            return self.Get(direction, x.value_or(1), y.value_or(1));
        }>("Get", "direction, x, y")
        .setting<&N::constraint>("constraint")
        .setting<&N::onUp>("onUp")
        .setting<&N::onDown>("onDown")
        .setting<&N::onLeft>("onLeft")
        .setting<&N::onRight>("onRight")
        .setting<&N::onClick>("onClick")
        .setting<&N::onTab>("onTab")
        .setting<&N::startsSelected>("startsSelected");
}

void UIButtonKeys::Upgrade() {
    const auto move = [](Ref<UIButtonKeys>& older, Ref<SceneObject>& newer) {
        // The older link names a component, and the newer one gets its object. The older is
        // emptied in the same step, so a later Upgrade has nothing to move again; where the newer
        // one is already set, both stay as they are.
        if (older && !newer) newer = &std::exchange(older, nullptr)->object();
    };
    move(selectOnClick, onClick);
    move(selectOnUp, onUp);
    move(selectOnDown, onDown);
    move(selectOnLeft, onLeft);
    move(selectOnRight, onRight);
}

void UIButtonKeys::enable() {
    // The links move first, because enabling the base may take the hover, and whatever reacts to
    // that should find them in place.
    Upgrade();
    UIKeyNavigation::enable();
}

void UIButtonKeys::describe(engine::Describe<UIButtonKeys>& c) {
    c.base<UIKeyNavigation>()
        .function<&UIButtonKeys::Upgrade>("Upgrade")
        .setting<&UIButtonKeys::selectOnClick>("selectOnClick")
        .setting<&UIButtonKeys::selectOnUp>("selectOnUp")
        .setting<&UIButtonKeys::selectOnDown>("selectOnDown")
        .setting<&UIButtonKeys::selectOnLeft>("selectOnLeft")
        .setting<&UIButtonKeys::selectOnRight>("selectOnRight");
}

}  // namespace client
