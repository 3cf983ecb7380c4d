// The cameras, their pointers, and what is hovered and selected.
#include "ui/toolkit/input/ui_camera.h"

#include <algorithm>
#include <climits>

#include "engine/application/device.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/physics/box_collider_2d.h"
#include "engine/reset.h"
#include "ui/toolkit/controls/navigation/ui_key_navigation.h"
#include "ui/toolkit/controls/selection/ui_popup_list.h"
#include "ui/toolkit/input/dispatch_state.h"
#include "ui/toolkit/input/ui_input.h"
#include "ui/toolkit/tools/real_time.h"
#include "ui/toolkit/tools/wdgt_math.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_panel.h"
#include "ui/toolkit/ui_root.h"
#include "ui/toolkit/ui_widget.h"

namespace client {

// Keeps the one set of pointers, hover, selection and tooltip that all cameras share, and finds
// what lies under a pointer. Enabled cameras stand in a list sorted by depth, whose front one
// handles events. A ray cast goes through the whole list and leaves its result in `lastHit`,
// `currentCamera` and `state.mRayHitObject`, from which a pointer takes its `current`. A change of
// hover or selection tells the old object first, then stores the new one and tells it. Handlers
// may alter any of this while they run, so objects are held as `Ref` copies across such calls.
dispatch::State dispatch::state;

namespace {

using dispatch::announce, dispatch::state;
using engine::Input, engine::Key;
using C = UICamera;

const engine::Reset reset_hooks{C::GetKeyDown,   C::GetKeyUp,           C::GetKey,
                                C::GetAxis,      C::GetInputTouchCount, C::GetInputTouch,
                                C::GetAnyKeyDown};
const engine::Reset reset_callbacks{
    C::onClick,    C::onDoubleClick, C::onDragStart,    C::onDragEnd,      C::onHover,
    C::onPress,    C::onSelect,      C::onTooltip,      C::onScroll,       C::onDrag,
    C::onPan,      C::onDragOver,    C::onDragOut,      C::onDrop,         C::onKey,
    C::onNavigate, C::onMouseMove,   C::onScreenResize, C::onSchemeChange, C::onCustomInput};
const engine::Reset reset_values{
    C::fallThrough,       C::genericEventHandler, C::current,           C::currentTouch,
    C::currentTouchID,    C::isDragging,          C::currentCamera,     C::lastHit,
    C::lastWorldPosition, C::lastTouchPosition,   C::activeTouches,     C::minPressureValue,
    C::showTooltips,      C::showDrawCall,        C::mDisableController};
const engine::Reset reset_pointers{[] {
    state = {};
    C::controller = std::make_shared<C::MouseOrTouch>();
}};

// The fall-through object is ruled out by identity: `start` may set it to the object of the
// `UIRoot`, and a pointer over nothing could then count as over the UI.
bool is_ui(SceneObject* object) {
    return object && object != C::fallThrough.get() && WDGTTools::FindInParents<UIRoot>(object);
}

// Clears the caller's own reference, so an object found inactive here is forgotten even if it is
// switched on again later. No message goes out for that.
SceneObject* while_active(Ref<SceneObject>& object) {
    if (!WDGTTools::GetActive(object.get())) object = nullptr;
    return object.get();
}

// Adds up fingers, the mouse buttons and the controller, whose bool counts as 0 or 1. Two pressing
// fingers and a held left button give 3.
template <typename Test>
int count_pointers(Test test) {
    return int(std::count_if(C::activeTouches.begin(), C::activeTouches.end(), test) +
               std::count_if(state.mMouse.begin(), state.mMouse.end(), test) + test(C::controller));
}

// An object without `UIKeyNavigation` leaves the controller where it was.
void lead_controller_to(SceneObject* object) {
    if (object && object->component<UIKeyNavigation>()) C::controller->current = object;
}

// Where a controller that is nowhere begins.
SceneObject* first_stop() {
    SceneObject* any = nullptr;
    for (const UIKeyNavigation* stop : UIKeyNavigation::list()) {
        // Comes before the test of `startsSelected`, so an explicit stop is passed over even if it
        // is marked to start.
        if (stop->constraint == UIKeyNavigation::Constraint::Explicit) continue;
        if (stop->startsSelected) return &stop->object();
        if (!any) any = &stop->object();
    }
    // Something active under the hover only rules out the fallback; a stop with `startsSelected`
    // has already been returned above.
    return state.mHover && state.mHover->active() ? nullptr : any;
}

// The message, then the callback.
void take_back(CallbackField<SceneObject*, bool>& callback, std::string_view name,
               Ref<SceneObject> object) {
    if (!object) return;
    C::Notify(object.get(), name, false);
    callback(object.get(), false);
}

// Handlers count on a current pointer and camera, also when a script sets the hover or the
// selection between frame steps: the controller stands in meanwhile.
class StandIn {
public:
    StandIn() : needed_(!C::currentTouch), before_(C::current) {
        if (!needed_) return;
        C::currentTouchID = C::kNoTouchID;
        C::currentTouch = C::controller;
    }
    ~StandIn() {
        if (!needed_) return;
        C::current = before_;
        C::currentCamera = before_ ? before_->cachedCamera() : nullptr;
        C::currentTouch = nullptr;
        C::currentTouchID = C::kNoTouchID;
    }

    void turn_to(SceneObject* object) const {
        // Holds for a real pointer too: if a handler moves the hover or the selection during a
        // press, that press no longer gives a click.
        if (C::currentTouch) C::currentTouch->clickNotification = C::ClickNotification::None;
        UICamera* const camera =
            needed_ && object ? C::FindCameraForLayer(object->layer()) : nullptr;
        if (!camera) return;
        C::current = camera;
        C::currentCamera = camera->cachedCamera();
    }

private:
    const bool needed_;
    const Ref<UICamera> before_;
};

// A widget on the object decides alone. Without one, the nearest `UIRect` must not be faded out,
// and an object with no rect around it takes the hit.
bool takes_hit(SceneObject& object, Vector3 point) {
    if (UIWidget* const widget = object.component<UIWidget>()) {
        // Works on a copy, because the check may do away with the widget, and its own `hitCheck`
        // with it, while it runs.
        const auto check = widget->hitCheck;
        return widget->isVisible() && (!check || check(point));
    }
    const UIRect* const rect = WDGTTools::FindInParents<UIRect>(&object);
    return !rect || rect->finalAlpha >= 0.001f;
}

// Climbs from the innermost panel outwards. One panel that doesn't show the point is enough to
// refuse it; without any panel the point counts as inside.
bool inside_its_panels(SceneObject& object, Vector3 point) {
    for (auto* panel = WDGTTools::FindInParents<UIPanel>(&object); panel;
         panel = panel->parentPanel()) {
        if (!panel->IsVisible(point)) return false;
    }
    return true;
}

void find_hits_through(UICamera& events, Vector3 point, std::vector<engine::RayHit>& hits) {
    // Cleared before the early returns, so a camera that is skipped leaves no hits of the previous
    // one behind.
    hits.clear();
    const Vector4 area = events.raycastRect;
    const Camera* const own = events.cachedCamera();
    if (!own || point.x < area.x || point.y < area.y || point.x > area.z || point.y > area.w) {
        return;
    }
    // Set before the viewport test, so `currentCamera` may change even if nothing is hit. The
    // layers and planes below still come from the camera's own `Camera`, which is why that one is
    // required even with an `inputCamera`.
    C::currentCamera = events.inputCamera ? events.inputCamera.get() : events.cachedCamera();
    const Vector3 seen = C::currentCamera->screen_to_viewport(point);
    // Written as a negated "inside" so that a NaN coordinate, for which every comparison is false,
    // is turned away too.
    if (!(seen.x >= 0 && seen.x <= 1 && seen.y >= 0 && seen.y <= 1)) return;
    if (events.eventType != C::EventType::UI_3D) return;
    engine::Physics::raycast_all(
        C::currentCamera->screen_ray(point),
        events.rangeDistance > 0 ? events.rangeDistance : own->far_plane() - own->near_plane(),
        own->layers() & events.eventReceiverMask, hits);
}

}  // namespace

engine::Component* collider_of(const SceneObject* object) {
    if (!object) return nullptr;
    // A `Collider` takes precedence even while it is disabled; the flat one is then not looked at,
    // and `has_enabled_collider` gives false.
    if (auto* const collider = object->component<engine::Collider>()) return collider;
    return object->component<engine::BoxCollider2D>();
}

bool has_enabled_collider(const SceneObject* object) {
    const engine::Component* const collider = collider_of(object);
    return collider && collider->enabled();
}

float UICamera::MouseOrTouch::deltaTime() const { return RealTime::time() - pressTime; }
bool UICamera::MouseOrTouch::isOverUI() const { return is_ui(current.get()); }

Camera* UICamera::cachedCamera() {
    if (!mCam) mCam = object().component<Camera>();
    return mCam.get();
}

const std::vector<UICamera*>& UICamera::list() { return state.list; }

UICamera* UICamera::eventHandler() { return list().empty() ? nullptr : list().front(); }

Camera* UICamera::mainCamera() { return eventHandler() ? eventHandler()->cachedCamera() : nullptr; }

UICamera* UICamera::FindCameraForLayer(int layer) {
    for (UICamera* events : list()) {
        const Camera* const camera = events->cachedCamera();
        // The mask keeps the shift within 32 bits: layer 5 tests bit 5, layer 33 tests bit 1. As
        // the list is sorted, the camera with the highest depth wins among those that draw the
        // layer.
        if (camera && (camera->layers() >> (layer & 31) & 1)) return events;
    }
    return nullptr;
}

void UICamera::awake() {
    if (!state.list.empty()) return;  // it would hide a new size or a move from those at work
    state.mWidth = engine::Screen::width();
    state.mHeight = engine::Screen::height();
    lastTouchPosition = Input::pointer();
    for (const Pointer& button : state.mMouse) button->pos = button->lastPos = lastTouchPosition;
}

void UICamera::enable() {
    const auto depth = [](UICamera* events) {
        return events->cachedCamera() ? events->cachedCamera()->depth() : 0;
    };
    state.list.push_back(this);
    // Stable, so a newly enabled camera goes behind those of equal depth and doesn't take the
    // events from them. The depth is read only here; changing it later doesn't reorder the list by
    // itself.
    std::ranges::stable_sort(state.list, std::greater(), depth);
}

void UICamera::disable() {
    std::erase(state.list, this);
    if (state.list.empty()) ++state.touch_hook;  // nobody will hear what it tells
}

void UICamera::start() {
    if (cachedCamera() && eventType != EventType::World_3D) mCam->sorts_along_view = true;
    // Shared by all cameras: the first one to start without a fall-through object in place chooses
    // it, and later ones leave it alone.
    if (fallThrough) return;
    if (const UIRoot* const root = WDGTTools::FindInParents<UIRoot>(&object())) {
        fallThrough = &root->object();
    } else {
        fallThrough = transform().parent() ? &transform().parent()->object() : &object();
    }
}

void UICamera::late_update() {
    const int width = engine::Screen::width(), height = engine::Screen::height();
    if (!handlesEvents() || (width == state.mWidth && height == state.mHeight)) return;
    // Stored before anyone is told, so one change of size is announced once. Anchors are updated
    // ahead of the callback.
    state.mWidth = width;
    state.mHeight = height;
    UIRoot::Broadcast("UpdateAnchors");
    onScreenResize();
}

void UICamera::Notify(SceneObject* object, std::string_view name, const engine::Value& value) {
    // With a controller, an open popup list hears the messages meant for the object it was opened
    // from.
    if (currentScheme() == ControlScheme::Controller && UIPopupList::isOpen() && object &&
        object == UIPopupList::current->source()) {
        object = &UIPopupList::current->object();
    }
    // The outermost message sees 0 here and the eleventh nested level sees 10; the next one sees
    // 11 and is dropped, which ends handlers that keep notifying each other.
    if (state.mNotifying > 10 || !WDGTTools::GetActive(object)) return;
    struct Nested {
        Nested() { ++state.mNotifying; }
        ~Nested() { --state.mNotifying; }
    } const nested;
    object->send_message(name, value);
    // Read only after the first message, whose handler may have replaced it. It isn't told twice
    // if it is the target itself.
    SceneObject* const handler = genericEventHandler.get();
    if (handler && handler != object) handler->send_message(name, value);
}

void UICamera::TakeLeave(SceneObject& object) {
    const Pointer finger = currentTouch;
    SceneObject* const tapped = finger ? finger->pressed.get() : nullptr;
    if (tapped && tapped == finger->current.get() &&
        tapped->transform().is_child_of(&object.transform())) {
        // Must come before the object is switched off, since `Notify` drops messages to inactive
        // objects. Emptying `state.due` first keeps the click from being told again if its handler
        // leads back here.
        if (const auto due = std::exchange(state.due, nullptr)) due();
    }
    object.set_active(false);
}

engine::Ray UICamera::currentRay() {
    if (!currentCamera || !currentTouch) return {Vector3(0), Vector3(0)};
    return currentCamera->screen_ray({currentTouch->pos, 0});
}

Key UICamera::currentKey() { return state.mCurrentKey; }

void UICamera::set_currentKey(Key key) {
    const ControlScheme before = currentScheme();
    // Stored before the callbacks, so they already see the new scheme. A change of key within one
    // scheme, such as from one mouse button to another, ends at the comparison below.
    state.mCurrentKey = key;
    const ControlScheme now = currentScheme();
    if (now == before) return;
    HideTooltip();
    Input::pointer_visible = now == ControlScheme::Mouse;
    if (now != ControlScheme::Mouse) state.mMouse[0]->ignoreDelta = 2;
    onSchemeChange();
}

UICamera::ControlScheme UICamera::currentScheme() {
    if (state.mCurrentKey == Key::kNone) return ControlScheme::Touch;
    // Keyboard keys sort below the gamepad's and so count as the `Mouse` scheme.
    return state.mCurrentKey >= Key::kGamepad0 ? ControlScheme::Controller : ControlScheme::Mouse;
}

void UICamera::set_currentScheme(ControlScheme scheme) {
    set_currentKey(scheme == ControlScheme::Mouse        ? Key::kMouse0
                   : scheme == ControlScheme::Controller ? Key::kGamepad0
                   : scheme == ControlScheme::Touch      ? Key::kNone
                                                         : Key('0'));
}

Vector2 UICamera::lastEventPosition() {
    SceneObject* const over =
        currentScheme() == ControlScheme::Controller ? hoveredObject() : nullptr;
    const Camera* const camera = over ? WDGTTools::FindCameraForLayer(over->layer()) : nullptr;
    if (!camera) return lastTouchPosition;
    return camera->world_to_screen(
        WDGTMath::CalculateAbsoluteWidgetBounds(&over->transform()).center);
}

bool UICamera::Raycast(Vector3 screenPosition) {
    struct DepthEntry {
        int depth = 0;
        engine::RayHit hit;
        Ref<SceneObject> go;
        Ref<Camera> currentCamera;
    } best;
    // A hit check may change the list, and cast a ray of its own.
    std::vector<engine::RayHit> hits = std::exchange(state.hits, {});
    // Goes by index and asks for the size each time, as iterators would not survive a change of
    // the list.
    for (std::size_t i = 0; i < list().size(); ++i) {
        find_hits_through(*list()[i], screenPosition, hits);
        const Ref<Camera> camera = currentCamera;
        for (const engine::RayHit& hit : hits) {
            if (!hit.collider) continue;
            const Ref<SceneObject> object = &hit.collider->object();
            // Tested again after `takes_hit`, because a hit check may have destroyed the object.
            if (!takes_hit(*object, hit.point) || !object) continue;
            const int depth = WDGTTools::CalculateRaycastDepth(object.get());
            // Only a greater depth replaces the best, so on a tie the earlier hit stays: depths 5,
            // 9, 9 give the first 9, and between cameras the one earlier in the list. `INT_MAX`
            // never counts as a hit.
            if (depth == INT_MAX || (best.go && depth <= best.depth)) continue;
            if (inside_its_panels(*object, hit.point)) best = {depth, hit, object, camera};
        }
    }
    state.hits = std::move(hits);
    // On a miss `lastHit` and `lastWorldPosition` keep the values of the previous hit.
    if (!best.go) return false;
    lastHit = best.hit;
    lastWorldPosition = best.hit.point;
    currentCamera = best.currentCamera;
    state.mRayHitObject = best.go;
    return true;
}

void UICamera::Raycast(MouseOrTouch& pointer) {
    if (!Raycast(Vector3(pointer.pos, 0))) {
        state.mRayHitObject = fallThrough ? fallThrough : genericEventHandler;
    }
    // Moving from A to B leaves A in `last` and B in `current`. With no hit, no fall-through and
    // no generic handler, `current` becomes null.
    pointer.last = std::exchange(pointer.current, state.mRayHitObject);
    lastTouchPosition = pointer.pos;
}

UICamera::Pointer UICamera::GetMouse(int button) {
    return button >= 0 && button < 3 ? state.mMouse[std::size_t(button)] : nullptr;
}

UICamera::Pointer UICamera::GetTouch(int id, bool createIfMissing) {
    // Negative numbers are mouse buttons: -1 gives button 0, -2 button 1, -3 button 2.
    // `kNoTouchID`, -100, becomes 99 and so gives null.
    if (id < 0) return GetMouse(-(id + 1));
    const auto found = std::ranges::find(state.mTouchIDs, id);
    if (found != state.mTouchIDs.end())
        return activeTouches.begin()[found - state.mTouchIDs.begin()];
    if (!createIfMissing) return nullptr;
    // `mTouchIDs` and `activeTouches` run in parallel, a finger having the same index in both, so
    // they must grow and shrink together.
    state.mTouchIDs.push_back(id);
    activeTouches.push_back(std::make_shared<MouseOrTouch>());
    activeTouches.back()->pressTime = RealTime::time();
    return activeTouches.back();
}

void UICamera::RemoveTouch(int id) {
    const auto found = std::ranges::find(state.mTouchIDs, id);
    if (found == state.mTouchIDs.end()) return;
    // Goes first, because erasing from `mTouchIDs` invalidates `found`. A `Pointer` that someone
    // still holds lives on.
    activeTouches.erase(activeTouches.begin() + (found - state.mTouchIDs.begin()));
    state.mTouchIDs.erase(found);
}

int UICamera::CountInputSources() {
    return count_pointers([](const Pointer& pointer) { return bool(pointer->pressed); });
}

int UICamera::dragCount() {
    return count_pointers([](const Pointer& pointer) { return bool(pointer->dragged); });
}

bool UICamera::IsPressed(SceneObject* object) {
    // Null is refused up front; otherwise it would match each pointer that presses nothing.
    return object &&
           count_pointers([&](const Pointer& pointer) { return pointer->pressed.get() == object; });
}

bool UICamera::isOverUI() {
    return currentTouch ? currentTouch->isOverUI() : is_ui(state.mHover.get());
}

SceneObject* UICamera::hoveredObject() {
    // During a drag the answer is what the dragging pointer is over, without the check for being
    // active.
    if (currentTouch && currentTouch->dragStarted) return currentTouch->current.get();
    return while_active(state.mHover);
}

void UICamera::set_hoveredObject(SceneObject* object) {
    if (object == state.mHover.get()) return;
    const Ref<SceneObject> next = object;
    const StandIn stand_in;
    HideTooltip();
    if (currentScheme() == ControlScheme::Controller) {
        // With a controller, moving the hover also gives up the selection.
        dispatch::end_selection();
        state.mSelected = nullptr;
    }
    // `mHover` is already empty while the old object is told, so a handler that asks for the
    // hovered object gets null.
    take_back(onHover, "OnHover", std::exchange(state.mHover, nullptr));
    state.mHover = next;
    lead_controller_to(next.get());
    stand_in.turn_to(next.get());
    if (next) announce(onHover, "OnHover", next, true);
}

void dispatch::end_selection() {
    state.mInputFocus = false;
    // Unlike the hover, `mSelected` still holds the old object during this message; the caller
    // replaces it afterwards.
    take_back(C::onSelect, "OnSelect", state.mSelected);
}

void dispatch::begin_selection() {
    if (!state.mSelected) return;
    state.mInputFocus = state.mSelected->component<UIInput>();
    lead_controller_to(state.mSelected.get());
    announce(C::onSelect, "OnSelect", state.mSelected, true);
}

SceneObject* UICamera::selectedObject() { return while_active(state.mSelected); }

void UICamera::set_selectedObject(SceneObject* object) {
    const Ref<SceneObject> next = object;
    // Selecting the selected object again sends no `OnSelect`, but still brings the hover and the
    // controller to it, even if it has no `UIKeyNavigation`.
    if (object == state.mSelected.get()) {
        set_hoveredObject(object);
        controller->current = next;
        return;
    }
    HideTooltip();
    const StandIn stand_in;
    dispatch::end_selection();
    state.mSelected = next;
    stand_in.turn_to(next.get());
    dispatch::begin_selection();
}

bool UICamera::inputHasFocus() {
    // Drops only the focus; `mSelected` itself stays until `selectedObject` is asked.
    if (!WDGTTools::GetActive(state.mSelected.get())) state.mInputFocus = false;
    return state.mInputFocus;
}

bool UICamera::disableController() { return mDisableController && UIPopupList::current; }

SceneObject* UICamera::controllerNavigationObject() {
    // `while_active` stands first on purpose of order: it forgets an inactive stop whatever the
    // scheme is, so the returns below never give an inactive object it has just found.
    if (while_active(controller->current) || currentScheme() != ControlScheme::Controller ||
        !current || !current->useController) {
        return controller->current.get();
    }
    if (const Ref<SceneObject> stop = first_stop()) {
        set_hoveredObject(stop.get());
        // Set here as well, since `set_hoveredObject` returns at once if the stop is hovered
        // already.
        controller->current = stop;
    }
    return controller->current.get();
}

void UICamera::set_controllerNavigationObject(SceneObject* object) {
    const Ref<SceneObject> next = object;
    if (object != controller->current.get()) {
        take_back(onHover, "OnHover", std::exchange(controller->current, nullptr));
    }
    // Brings the controller along only if the object has a `UIKeyNavigation`; otherwise its
    // `current` stays empty after a change.
    set_hoveredObject(next.get());
}

SceneObject* UICamera::tooltipObject() { return state.mTooltip.get(); }

bool UICamera::ShowTooltip(SceneObject* object) {
    if (object == tooltipObject()) return false;
    const Ref<SceneObject> next = object;
    if (state.mTooltip) {
        // `mTooltip` is emptied before the message, so a handler that hides the tooltip finds none
        // and doesn't start a loop.
        announce(onTooltip, "OnTooltip", std::exchange(state.mTooltip, nullptr), false);
    }
    state.mTooltip = next;
    state.mTooltipTime = 0;
    if (next) announce(onTooltip, "OnTooltip", next, true);
    return true;
}

}  // namespace client
