// `UIEventListener`: passes the events of its object on to callbacks, and then to scripts.
//
//     UIEventListener::Get(icon)->onClick = [](SceneObject*) { ... };
//     UIEventListener.Get(icon).on_press = function(object, pressed) ... end
//
// Each gets the listener's object first, except `on_longPress` and `on_pressure`. While the
// object has no enabled collider, only a drag's start, steps and end are passed on.
//
// Fingers 0 and 1 that both drag the object pinch it: that is told as scrolling, positive while
// they spread, in place of their drags, until either lifts.
#pragma once

#include <optional>

#include "engine/lua/values.h"
#include "engine/scene/component.h"
#include "ui/toolkit/callback_field.h"
#include "ui/toolkit/ui_types.h"

namespace engine {
enum class Key : int;
}

namespace client {

class UIEventListener : public engine::Component {
public:
    static UIEventListener* Get(SceneObject* object);  // added when it has none

    CallbackField<SceneObject*> onSubmit, onClick, onDoubleClick, onDragStart, onDragOver,
        onDragOut, onDragEnd;
    CallbackField<SceneObject*, bool> onHover, onPress, onSelect, onTooltip;
    CallbackField<SceneObject*, float> onScroll;
    CallbackField<SceneObject*, Vector2> onDrag;
    CallbackField<SceneObject*, SceneObject*> onDrop;
    CallbackField<SceneObject*, engine::Key> onKey;

    engine::LuaFunction on_submit, on_click, on_doubleClick, on_hover, on_press, on_select,
        on_scroll, on_dragStart, on_drag, on_dragOver, on_dragOut, on_dragEnd, on_drop, on_key,
        on_tooltip, on_longPress, on_pressure;
    engine::LuaFunction on_hideDebug;  // only kept

    void Clear();  // lets go of them all
    bool isColliderEnabled() const;

    // The screen in pixels, in the first root's units, and a position from the one to the other.
    static Vector2 RealSize();
    static Vector2 WindowSize();
    static Vector2 ConvertPosition(Vector2 position);

    void end() override { Clear(); }

    static void describe(engine::Describe<UIEventListener>& c);

private:
    template <typename... Values>
    void pass_on(CallbackField<SceneObject*, Values...>& callback,
                 const engine::LuaFunction& script, Values... values);

    void OnSubmit();
    void OnClick();
    void OnDoubleClick();
    void OnHover(bool state);
    void OnPress(bool state);
    void OnSelect(bool state);
    void OnScroll(float amount);
    void OnDragStart();
    void OnDrag(Vector2 delta);
    void OnDragOver();
    void OnDragOut();
    void OnDragEnd();
    void OnDrop(SceneObject* dropped);
    void OnKey(engine::Key key);
    void OnTooltip(bool state);
    void OnLongPress();
    void OnPressure(float pressure);

    // The pinch: where each finger was last, and how far apart they were.
    std::array<std::optional<Vector2>, 2> posArray;
    float preDis = -1;
};

}  // namespace client
