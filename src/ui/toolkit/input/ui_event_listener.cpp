/*
 * Passes the events that reach one scene object on to a C++ callback and a Lua function, in that
 * order and with the object as first argument. Long press and pressure go to Lua alone, without
 * the object. The handlers registered in describe() are the way in, and apart from those for the
 * start, course and end of a drag they do nothing while the object's collider is disabled. Two
 * fingers that drag the same object become a scroll instead; the positions and distance kept for
 * that last from one drag to the next, until a release clears them.
 */
#include "ui/toolkit/input/ui_event_listener.h"

#include "engine/object/describe.h"
#include "script/lua_script_mgr.h"
#include "ui/toolkit/bridge/ui_helper.h"
#include "ui/toolkit/input/ui_camera.h"
#include "ui/toolkit/script_members.h"
#include "ui/toolkit/tools/wdgt_tools.h"
#include "ui/toolkit/ui_panel.h"
#include "ui/toolkit/ui_root.h"

namespace client {
namespace {

constexpr float kScrollPerPinchedUnit = 0.01f;

// Exactly two touches have to be active, with the same object under them and the same one dragged.
// Objects that are gone compare as equal, too.
bool two_fingers_on_one_object() {
    const auto& fingers = UICamera::activeTouches;
    return fingers.size() == 2 && fingers[0]->current.get() == fingers[1]->current.get() &&
           fingers[0]->dragged.get() == fingers[1]->dragged.get();
}

// Ties the three sides of one event together: the C++ callback as a property, the Lua function as
// another with its parameters spelled out, and the method that receives the message. The parameter
// text has to match what the handler passes.
template <auto Callback, auto Script, auto Handler>
void event(engine::Describe<UIEventListener>& c, std::string_view callback, std::string_view script,
           std::string_view message, std::string_view parameters) {
    c.property<get_callback<Callback>, set_callback<Callback>>(callback)
        .template property<Script>(script, parameters)
        .template handler<Handler>(message);
}

}  // namespace

// Looking up a listener also adds one if the object has none, so the result is null only for a
// null object, as far as the component can be added.
UIEventListener* UIEventListener::Get(SceneObject* object) {
    return object ? WDGTTools::AddMissingComponent<UIEventListener>(*object) : nullptr;
}

void UIEventListener::Clear() {
    // The Lua functions share one type and fit in a loop, while the callbacks differ in theirs and
    // need the fold below. A new event has to be added to both lists, or Clear() leaves it set.
    for (engine::LuaFunction* script :
         {&on_submit, &on_click, &on_doubleClick, &on_hover, &on_press, &on_select, &on_scroll,
          &on_dragStart, &on_drag, &on_dragOver, &on_dragOut, &on_dragEnd, &on_drop, &on_key,
          &on_tooltip, &on_hideDebug, &on_longPress, &on_pressure}) {
        *script = nullptr;
    }
    const auto clear = [](auto&... callback) { ((callback = nullptr), ...); };
    clear(onSubmit, onClick, onDoubleClick, onHover, onPress, onSelect, onScroll, onDragStart,
          onDrag, onDragOver, onDragOut, onDragEnd, onDrop, onKey, onTooltip);
}

bool UIEventListener::isColliderEnabled() const { return has_enabled_collider(&object()); }

Vector2 UIEventListener::RealSize() { return WDGTTools::screenSize(); }

Vector2 UIEventListener::WindowSize() {
    const auto& roots = UIRoot::list();
    // Only the first root is looked at. Without a root, or a panel on it, the screen size is used,
    // and ConvertPosition then leaves positions as they are.
    UIPanel* const panel = roots.empty() ? nullptr : roots[0]->object().component<UIPanel>();
    return panel ? panel->GetWindowSize() : RealSize();
}

Vector2 UIEventListener::ConvertPosition(Vector2 position) {
    // Scales each axis by itself: on a screen of 1920 by 1080 with a window of 1280 by 720, (960,
    // 540) becomes (640, 360).
    return position * WindowSize() / RealSize();
}

template <typename... Values>
void UIEventListener::pass_on(CallbackField<SceneObject*, Values...>& callback,
                              const engine::LuaFunction& script, Values... values) {
    callback(&object(), values...);
    script.call(&object(), values...);
}

void UIEventListener::OnSubmit() {
    if (isColliderEnabled()) pass_on(onSubmit, on_submit);
}

void UIEventListener::OnDoubleClick() {
    if (isColliderEnabled()) pass_on(onDoubleClick, on_doubleClick);
}

void UIEventListener::OnHover(bool state) {
    if (isColliderEnabled()) pass_on(onHover, on_hover, state);
}

void UIEventListener::OnSelect(bool state) {
    if (isColliderEnabled()) pass_on(onSelect, on_select, state);
}

void UIEventListener::OnScroll(float amount) {
    if (isColliderEnabled()) pass_on(onScroll, on_scroll, amount);
}

// There is no collider test here or in OnDragEnd, so an object whose collider is switched off in
// mid-drag still hears that the drag ended.
void UIEventListener::OnDragStart() { pass_on(onDragStart, on_dragStart); }

void UIEventListener::OnDragOver() {
    if (isColliderEnabled()) pass_on(onDragOver, on_dragOver);
}

void UIEventListener::OnDragOut() {
    if (isColliderEnabled()) pass_on(onDragOut, on_dragOut);
}

void UIEventListener::OnDragEnd() { pass_on(onDragEnd, on_dragEnd); }

void UIEventListener::OnDrop(SceneObject* dropped) {
    if (isColliderEnabled()) pass_on(onDrop, on_drop, dropped);
}

void UIEventListener::OnKey(engine::Key key) {
    if (isColliderEnabled()) pass_on(onKey, on_key, key);
}

void UIEventListener::OnTooltip(bool state) {
    if (isColliderEnabled()) pass_on(onTooltip, on_tooltip, state);
}

void UIEventListener::OnLongPress() {
    if (isColliderEnabled()) on_longPress.call();
}

void UIEventListener::OnPressure(float pressure) {
    if (isColliderEnabled()) on_pressure.call(pressure);
}

void UIEventListener::OnClick() {
    if (!isColliderEnabled()) return;
    // The reference is taken before any handler runs, as the callback may destroy the object and
    // this listener with it.
    const Ref<SceneObject> clicked = &object();
    onClick(clicked.get());
    // Without a Lua handler the help hook isn't called either; it follows a click that a script
    // has handled.
    if (!on_click) return;
    on_click.call(clicked);
    if (UIHelper::is_open_hook)
        LuaScriptMgr::Instance()->CallLuaFunction("HookOnClickHelp", clicked);
}

void UIEventListener::OnPress(bool state) {
    if (isColliderEnabled()) pass_on(onPress, on_press, state);
    if (state) return;
    // The reset stands outside the collider test, so a release ends a pinch even on a disabled
    // object. A distance of -1 means that none was measured yet.
    posArray = {};
    preDis = -1;
}

void UIEventListener::OnDrag(Vector2 delta) {
    const int finger = UICamera::currentTouchID;
    // The id serves as an index into posArray, so only fingers 0 and 1 can pinch. Mouse buttons
    // have negative ids and take the plain drag.
    if ((finger != 0 && finger != 1) || !two_fingers_on_one_object())
        return pass_on(onDrag, on_drag, delta);
    posArray[std::size_t(finger)] = ConvertPosition(UICamera::lastEventPosition());
    if (!posArray[0] || !posArray[1]) return;
    // The first distance is only stored, since -1 came before it. If the fingers then go from 200
    // to 250 apart, the scroll is 50 * 0.01 = 0.5; drawing together gives a negative amount.
    const float before = std::exchange(preDis, distance(*posArray[0], *posArray[1]));
    if (before > 0) OnScroll((preDis - before) * kScrollPerPinchedUnit);
}

void UIEventListener::describe(engine::Describe<UIEventListener>& c) {
    using L = UIEventListener;
    c.base<Component>()
        .function<&L::Get>("Get", "object")
        .function<&L::Clear>("Clear")
        .function<&L::ConvertPosition>("ConvertPosition", "position")
        .property<&L::RealSize>("RealSize")
        .property<&L::WindowSize>("WindowSize")
        .property<&L::isColliderEnabled>("isColliderEnabled")
        .property<&L::on_hideDebug>("on_hideDebug", "")
        .property<&L::on_longPress>("on_longPress", "")
        .property<&L::on_pressure>("on_pressure", "pressure: number")
        .handler<&L::OnLongPress>("OnLongPress")
        .handler<&L::OnPressure>("OnPressure");
    constexpr std::string_view kObject = "object: Engine.SceneObject";
    event<&L::onSubmit, &L::on_submit, &L::OnSubmit>(c, "onSubmit", "on_submit", "OnSubmit",
                                                     kObject);
    event<&L::onClick, &L::on_click, &L::OnClick>(c, "onClick", "on_click", "OnClick", kObject);
    event<&L::onDoubleClick, &L::on_doubleClick, &L::OnDoubleClick>(
        c, "onDoubleClick", "on_doubleClick", "OnDoubleClick", kObject);
    event<&L::onHover, &L::on_hover, &L::OnHover>(c, "onHover", "on_hover", "OnHover",
                                                  "object: Engine.SceneObject, state: boolean");
    event<&L::onPress, &L::on_press, &L::OnPress>(c, "onPress", "on_press", "OnPress",
                                                  "object: Engine.SceneObject, state: boolean");
    event<&L::onSelect, &L::on_select, &L::OnSelect>(c, "onSelect", "on_select", "OnSelect",
                                                     "object: Engine.SceneObject, state: boolean");
    event<&L::onScroll, &L::on_scroll, &L::OnScroll>(c, "onScroll", "on_scroll", "OnScroll",
                                                     "object: Engine.SceneObject, amount: number");
    event<&L::onDragStart, &L::on_dragStart, &L::OnDragStart>(c, "onDragStart", "on_dragStart",
                                                              "OnDragStart", kObject);
    event<&L::onDrag, &L::on_drag, &L::OnDrag>(c, "onDrag", "on_drag", "OnDrag",
                                               "object: Engine.SceneObject, delta: Vector2");
    event<&L::onDragOver, &L::on_dragOver, &L::OnDragOver>(c, "onDragOver", "on_dragOver",
                                                           "OnDragOver", kObject);
    event<&L::onDragOut, &L::on_dragOut, &L::OnDragOut>(c, "onDragOut", "on_dragOut", "OnDragOut",
                                                        kObject);
    event<&L::onDragEnd, &L::on_dragEnd, &L::OnDragEnd>(c, "onDragEnd", "on_dragEnd", "OnDragEnd",
                                                        kObject);
    event<&L::onDrop, &L::on_drop, &L::OnDrop>(
        c, "onDrop", "on_drop", "OnDrop",
        "object: Engine.SceneObject, dropped: Engine.SceneObject");
    event<&L::onKey, &L::on_key, &L::OnKey>(c, "onKey", "on_key", "OnKey",
                                            "object: Engine.SceneObject, key: Engine.Input.Key");
    event<&L::onTooltip, &L::on_tooltip, &L::OnTooltip>(
        c, "onTooltip", "on_tooltip", "OnTooltip", "object: Engine.SceneObject, state: boolean");
}

}  // namespace client
