// What content and scripts see of `UICamera`.
#include "engine/graphics/cameras/camera.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/input/dispatch_state.h"

namespace client {
namespace {

using C = UICamera;
using Description = engine::Describe<UICamera>;

// Turns a static callback field, named by its address as the template argument, into a getter and
// a setter that capture nothing, so both can be template arguments themselves. The field's class
// has to offer a nested Function type and assigned().
template <auto* Field>
struct Assigned {
    using Function = typename std::remove_pointer_t<decltype(Field)>::Function;
    static Function get() { return Field->assigned(); }
    static void set(Function function) { *Field = std::move(function); }
};

template <auto* Field>
void callback(Description& c, std::string_view name) {
    c.property<&Assigned<Field>::get, &Assigned<Field>::set>(name);
}

// Binds a touch hook so that a script's write also raises a counter. ProcessTouches stamps each
// finger with it while GetInputTouch is set, and release_lifted spares a pressed finger missing
// from the touches only while stamp and counter agree. Say a finger is stamped 3 and a script
// assigns a hook: the counter is 4, so if the finger is not among the next touches, it is canceled
// and removed.
template <auto* Hook>
void touch_hook(Description& c, std::string_view name) {
    using Function = std::remove_pointer_t<decltype(Hook)>;
    c.property<[] { return *Hook; },
               [](Function hook) {
                   *Hook = std::move(hook);
                   // Assignments are counted, not changes: the same hook given again, or an empty
                   // one, raises it too. Code that writes the field directly leaves the counter as
                   // it was.
                   ++dispatch::state.touch_hook;
               }>(name);
}

// What the dispatcher remembers, for scripts to look at.
template <auto Member>
void shown(Description& c, std::string_view name) {
    // Only a getter is passed, and it returns by value, so a script that alters a list it got here
    // alters a copy and not the dispatcher's own.
    c.property<[] { return dispatch::state.*Member; }>(name);
}

}  // namespace

// The frame step also uses canceled and touch_hook, which are not listed, so a script can't tell
// by these members that a release came from a canceled touch. pressStarted is already false during
// a drag sent at the release, which tells a coasting drag from a held one.
void UICamera::MouseOrTouch::describe(engine::Describe<MouseOrTouch>& c) {
    using P = MouseOrTouch;
    c.constructor<>()
        .property<&P::key>("key")
        .property<&P::pos>("pos")
        .property<&P::lastPos>("lastPos")
        .property<&P::delta>("delta")
        .property<&P::totalDelta>("totalDelta")
        .property<&P::pressedCam>("pressedCam")
        .property<&P::last>("last")
        .property<&P::current>("current")
        .property<&P::pressed>("pressed")
        .property<&P::dragged>("dragged")
        .property<&P::pressTime>("pressTime")
        .property<&P::clickTime>("clickTime")
        .property<&P::clickNotification>("clickNotification")
        .property<&P::touchBegan>("touchBegan")
        .property<&P::pressure>("pressure")
        .property<&P::pressStarted>("pressStarted")
        .property<&P::dragStarted>("dragStarted")
        .property<&P::ignoreDelta>("ignoreDelta")
        .property<&P::deltaTime>("deltaTime")
        .property<&P::isOverUI>("isOverUI");
}

// These four members are the ones that read_touches copies from the result of a GetInputTouch
// hook. The constructor without arguments lets a script make such a record to return.
void UICamera::Touch::describe(engine::Describe<Touch>& c) {
    c.constructor<>()
        .property<&Touch::fingerId>("fingerId")
        .property<&Touch::phase>("phase")
        .property<&Touch::position>("position")
        .property<&Touch::tapCount>("tapCount");
}

// Outsiders go by the name strings, so a C++ member can be renamed as long as its string stays.
// Some strings differ from what is behind them: touchCount calls CountInputSources, and mLastPos
// reads lastTouchPosition.
void UICamera::describe(Description& c) {
    // The four drag and click thresholds are plain distances, which ProcessTouch squares before it
    // compares. An axis name may be left empty, and that axis then reads as 0. A submit key of
    // kNone is skipped.
    c.base<Component>()
        .needs<Camera>()
        .nested<MouseOrTouch, Touch>()
        .enumeration<ControlScheme>("ControlScheme", {{"Mouse", ControlScheme::Mouse},
                                                      {"Touch", ControlScheme::Touch},
                                                      {"Controller", ControlScheme::Controller}})
        .enumeration<ClickNotification>("ClickNotification",
                                        {{"None", ClickNotification::None},
                                         {"Always", ClickNotification::Always},
                                         {"BasedOnDelta", ClickNotification::BasedOnDelta}})
        .enumeration<EventType>("EventType", {{"World_3D", EventType::World_3D},
                                              {"UI_3D", EventType::UI_3D},
                                              {"World_2D", EventType::World_2D},
                                              {"UI_2D", EventType::UI_2D}})
        .setting<&C::eventType>("eventType")
        .setting<&C::eventsGoToColliders>("eventsGoToColliders")
        .setting<&C::eventReceiverMask>("eventReceiverMask")
        .setting<&C::debug>("debug")
        .setting<&C::useMouse>("useMouse")
        .setting<&C::useTouch>("useTouch")
        .setting<&C::allowMultiTouch>("allowMultiTouch")
        .setting<&C::useKeyboard>("useKeyboard")
        .setting<&C::useController>("useController")
        .setting<&C::stickyTooltip>("stickyTooltip")
        .setting<&C::tooltipDelay>("tooltipDelay")
        .setting<&C::longPressTooltip>("longPressTooltip")
        .setting<&C::mouseDragThreshold>("mouseDragThreshold")
        .setting<&C::mouseClickThreshold>("mouseClickThreshold")
        .setting<&C::touchDragThreshold>("touchDragThreshold")
        .setting<&C::touchClickThreshold>("touchClickThreshold")
        .setting<&C::rangeDistance>("rangeDistance")
        .setting<&C::horizontalAxisName>("horizontalAxisName")
        .setting<&C::verticalAxisName>("verticalAxisName")
        .setting<&C::horizontalPanAxisName>("horizontalPanAxisName")
        .setting<&C::verticalPanAxisName>("verticalPanAxisName")
        .setting<&C::scrollAxisName>("scrollAxisName")
        .setting<&C::commandClick>("commandClick")
        .setting<&C::raycastRect>("raycastRect")
        .setting<&C::submitKey0>("submitKey0")
        .setting<&C::submitKey1>("submitKey1")
        .setting<&C::cancelKey0>("cancelKey0")
        .setting<&C::cancelKey1>("cancelKey1")
        .setting<&C::inputCamera>("inputCamera");

    callback<&onClick>(c, "onClick");
    callback<&onDoubleClick>(c, "onDoubleClick");
    callback<&onDragStart>(c, "onDragStart");
    callback<&onDragEnd>(c, "onDragEnd");
    callback<&onHover>(c, "onHover");
    callback<&onPress>(c, "onPress");
    callback<&onSelect>(c, "onSelect");
    callback<&onTooltip>(c, "onTooltip");
    callback<&onScroll>(c, "onScroll");
    callback<&onDrag>(c, "onDrag");
    callback<&onPan>(c, "onPan");
    callback<&onDragOver>(c, "onDragOver");
    callback<&onDragOut>(c, "onDragOut");
    callback<&onDrop>(c, "onDrop");
    callback<&onKey>(c, "onKey");
    callback<&onNavigate>(c, "onNavigate");
    callback<&onMouseMove>(c, "onMouseMove");
    callback<&onScreenResize>(c, "onScreenResize");
    callback<&onSchemeChange>(c, "onSchemeChange");
    // update() calls this after touches and mouse and before keys and axes, so what it changes is
    // seen by ProcessOthers in the same frame.
    callback<&onCustomInput>(c, "onCustomInput");
    touch_hook<&GetInputTouchCount>(c, "GetInputTouchCount");
    touch_hook<&GetInputTouch>(c, "GetInputTouch");

    // Where two functions are given, the second takes the writes, so assigning hoveredObject from
    // a script runs the same setter that the frame step uses. Two setters are written in place:
    // lastEventPosition stores into lastTouchPosition, and disableController into
    // mDisableController. The getters of activeTouches and controller return by value and have no
    // setter beside them. stickyPress is true for any camera.
    c.property<&C::cachedCamera>("cachedCamera")
        .property<&C::handlesEvents>("handlesEvents")
        .property<&C::list>("list")
        .property<&C::eventHandler>("eventHandler")
        .property<&C::mainCamera>("mainCamera")
        .property<&C::GetKeyDown>("GetKeyDown")
        .property<&C::GetKeyUp>("GetKeyUp")
        .property<&C::GetKey>("GetKey")
        .property<&C::GetAxis>("GetAxis")
        .property<&C::GetAnyKeyDown>("GetAnyKeyDown")
        .property<&C::fallThrough>("fallThrough")
        .property<&C::genericEventHandler>("genericEventHandler")
        .property<&C::current>("current")
        .property<&C::currentTouch>("currentTouch")
        .property<&C::currentTouchID>("currentTouchID")
        .property<&C::isDragging>("isDragging")
        .property<&C::currentRay>("currentRay")
        .property<&C::currentCamera>("currentCamera")
        .property<&C::lastHit>("lastHit")
        .property<&C::lastWorldPosition>("lastWorldPosition")
        .property<&C::lastTouchPosition>("lastTouchPosition")
        .property<&C::minPressureValue>("minPressureValue")
        .property<&C::dragCount>("dragCount")
        .property<&C::isOverUI>("isOverUI")
        .property<&C::inputHasFocus>("inputHasFocus")
        .property<&C::showTooltips>("showTooltips")
        .property<&C::tooltipObject>("tooltipObject")
        .property<&C::showDrawCall>("showDrawCall")
        .property<&C::currentKey, &C::set_currentKey>("currentKey")
        .property<&C::currentScheme, &C::set_currentScheme>("currentScheme")
        .property<&C::hoveredObject, &C::set_hoveredObject>("hoveredObject")
        .property<&C::selectedObject, &C::set_selectedObject>("selectedObject")
        .property<&C::controllerNavigationObject, &C::set_controllerNavigationObject>(
            "controllerNavigationObject")
        .property<&lastEventPosition, [](Vector2 position) { lastTouchPosition = position; }>(
            "lastEventPosition")
        .property<&C::disableController, [](bool on) { mDisableController = on; }>(
            "disableController")
        .property<[] { return activeTouches; }>("activeTouches")
        .property<[] { return controller; }>("controller")
        .property<&CountInputSources>("touchCount")
        .property<[](UICamera&) { return true; }>("stickyPress");

    using State = dispatch::State;
    shown<&State::mMouse>(c, "mMouse");
    shown<&State::mTouchIDs>(c, "mTouchIDs");
    shown<&State::mRayHitObject>(c, "mRayHitObject");
    shown<&State::mCurrentKey>(c, "mCurrentKey");
    shown<&State::mHover>(c, "mHover");
    shown<&State::mSelected>(c, "mSelected");
    shown<&State::mTooltip>(c, "mTooltip");
    // Zero means that no tooltip is due. Otherwise it is the time after which update() may show
    // one for the hovered object; holding shift skips the wait.
    shown<&State::mTooltipTime>(c, "mTooltipTime");
    shown<&State::mInputFocus>(c, "mInputFocus");
    shown<&State::mUsingTouchEvents>(c, "mUsingTouchEvents");
    shown<&State::mNextEvent>(c, "mNextEvent");
    shown<&State::mNotifying>(c, "mNotifying");
    shown<&State::mWidth>(c, "mWidth");
    shown<&State::mHeight>(c, "mHeight");
    // mLastPos, mGenericHandler and mCam are second names for members bound above.
    // mDisableController is the bare flag that the disableController setter writes, and
    // mNextRaycast the time until which a resting mouse is not cast again.
    c.property<&C::mDisableController>("mDisableController")
        .property<&C::lastTouchPosition>("mLastPos")
        .property<&C::genericEventHandler>("mGenericHandler")
        .property<&C::cachedCamera>("mCam")
        .property<&C::mNextRaycast>("mNextRaycast");

    // ProcessTouch works on currentTouch and returns at once if there is none, so a caller needs
    // that in place first. Raycast appears twice, for a position and for a pointer; the second
    // form gives nothing back, as its result is written into the pointer.
    c.function<&C::IsPressed>("IsPressed", "object")
        .function<&C::CountInputSources>("CountInputSources")
        .function<&C::IsHighlighted>("IsHighlighted", "object")
        .function<&C::FindCameraForLayer>("FindCameraForLayer", "layer")
        .function<&C::GetMouse>("GetMouse", "button")
        .function<&C::RemoveTouch>("RemoveTouch", "id")
        .function<&C::ShowTooltip>("ShowTooltip", "object")
        .function<&C::HideTooltip>("HideTooltip")
        .function<&C::ProcessTouches>("ProcessTouches")
        .function<&C::ProcessMouse>("ProcessMouse")
        .function<&C::ProcessOthers>("ProcessOthers")
        .function<&C::ProcessTouch>("ProcessTouch", "pressed, released")
        .function<[](Vector3 position) { return Raycast(position); }>("Raycast", "position")
        .function<[](MouseOrTouch& pointer) { Raycast(pointer); }>("Raycast", "pointer")
        .function<[](int id, std::optional<bool> create) {
            // Leaving out create means false, so a plain lookup does not ask for a new touch, and
            // the result may be none.
            return GetTouch(id, create.value_or(false));
        }>("GetTouch", "id, create")
        .function<[](SceneObject* object, std::string_view name,
                     std::optional<engine::Value> value) {
            Notify(object, name, value.value_or(engine::Value()));
        }>("Notify", "object, name, value");
}

}  // namespace client
