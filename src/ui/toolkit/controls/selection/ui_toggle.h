// `UIToggle`: a checkbox, or with a `group` a radio button.
//
//     toggle.activeSprite = tick
//     toggle.onValueChange = function(on) ... end
//
// Each change, and the state that it starts with, is told to `onValueChange` and then to
// `onChange`. The others of its group go off first. A toggle that changes inside of another's
// notifications tells nobody.
//
// Hidden ones keep their state, so pages that take turns may have tabs of one group. Those of a
// row, side by side or each in a cell of its own, go off also while they are hidden together; or
// else a frame after they show again, if another was chosen meanwhile. That may be one that was lit
// already: to tap or set it once more counts, though nobody is told.
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/lua/values.h"
#include "ui/toolkit/changing_list.h"
#include "ui/toolkit/input/event_delegate.h"
#include "ui/toolkit/input/ui_widget_container.h"
#include "ui/toolkit/ui_types.h"

namespace engine {
class Animation;
class Animator;
class Routine;
}  // namespace engine

namespace client {

class UISprite;
class UITweener;
class UIWidget;

class UIToggle : public UIWidgetContainer {
public:
    using Validate = std::function<bool(bool state)>;

    static std::vector<UIToggle*> list();  // the enabled ones
    static UIToggle* GetActiveToggle(int group);
    static inline Ref<UIToggle> current;  // whose notifications are running

    int group = 0;                 // of those that share one other than 0, only one is on
    bool optionCanBeNone = false;  // that one can be switched off
    bool startsActive = false;
    Ref<UIWidget> activeSprite;  // fades in and out with the state
    // Played forward for on and backward for off: the animator, if there is one.
    Ref<engine::Animation> activeAnimation;
    Ref<engine::Animator> animator;
    bool instantTween = false;

    Validate validator;  // may refuse a change
    engine::LuaFunction onValueChange;
    EventDelegate::List onChange;
    Ref<SceneObject> eventReceiver;
    std::string functionName = "OnActivate";

    bool value() const { return mStarted ? mIsActive : startsActive; }
    void set_value(bool state);  // as a click does
    bool isChecked() const { return value(); }
    void Set(bool state);  // also switches off the one of its group
    bool isColliderEnabled() const;

    void enable() override;
    void start() override;
    void disable() override;
    void end() override { OnDestory(); }

    static void describe(engine::Describe<UIToggle>& c);

private:
    void OnClick();
    void OnDestory();
    bool allows(bool state);
    void change(bool state, bool instant);
    void order(bool state);
    void choose();
    bool can_go_off() const { return group == 0 || optionCanBeNone; }
    bool is_overruled() const;
    std::vector<UIToggle*> rivals() const;
    engine::Routine settle_row();
    void show(bool instant);
    void animate(bool instant);

    static ChangingList<UIToggle> enabled_ones_;
    ListPlace place_ = 0;
    bool mIsActive = true, mStarted = false;
    // When it was chosen last: the later, the higher. A start counts for the first only.
    std::uint64_t choice_ = 0, asked_for_ = 0;
    Ref<UITweener> fade_;

    // Of older layouts.
    Ref<UISprite> checkSprite;
    Ref<engine::Animation> checkAnimation;
    bool startsChecked = false;
};

}  // namespace client
