// `UIProgressBar`: shows a value from 0 to 1: by how much of its foreground is drawn, and by where
// its thumb stands. A filled sprite is filled that far; any other widget is cut off, and disabled
// at 0.
//
//     bar->set_foregroundWidget(green);
//     EventDelegate::Add(bar->onChange, {label, "SetCurrentPercent"});
//     bar->set_value(0.25f);
#pragma once

#include "ui/toolkit/callback_field.h"
#include "ui/toolkit/input/event_delegate.h"
#include "ui/toolkit/input/ui_widget_container.h"
#include "ui/toolkit/ui_types.h"

namespace client {

class UIWidget;

class UIProgressBar : public UIWidgetContainer {
public:
    enum class FillDirection { LeftToRight, RightToLeft, BottomToTop, TopToBottom };

    static inline Ref<UIProgressBar> current;  // while `onChange` or `onDragFinished` runs

    Ref<Transform> thumb;
    int numberOfSteps = 0;  // from 2 on, `value` snaps to so many

    EventDelegate::List onChange;  // at its start, and for each new `value` while it is active
    std::function<void(float)> mValueChangeCallBack;  // then this, for any change: not snapped
    CallbackField<> onDragFinished;

    float value() const;
    void set_value(float value);

    UIWidget* foregroundWidget() const;
    UIWidget* backgroundWidget() const;
    void set_foregroundWidget(UIWidget* widget);
    void set_backgroundWidget(UIWidget* widget);
    FillDirection fillDirection() const { return mFill; }
    void set_fillDirection(FillDirection direction);

    // Of both widgets and the thumb's. Their colliders are off while they can't be seen.
    float alpha() const;
    void set_alpha(float alpha);

    Transform* cachedTransform() const { return &transform(); }
    Camera* cachedCamera();  // of the last event, or else of its layer

    virtual void ForceUpdate();         // shows the value now
    virtual void OnPan(Vector2 delta);  // adds what goes along the bar

    void start() override;
    void update() override;
    void end() override { mValueChangeCallBack = nullptr; }

    static void describe(engine::Describe<UIProgressBar>& c);

protected:
    virtual void Upgrade() {}  // takes over the fields of older layouts
    virtual void OnStart() {}
    virtual float LocalToValue(Vector2 localPos) { return value_at(localPos, 0); }

    bool isHorizontal() const;
    bool isInverted() const;
    float ScreenToValue(Vector2 screenPos);
    // Along the foreground, less that share of it at either end.
    float value_at(Vector2 localPos, float margin);
    Vector4 region_between(float from, float to) const;  // to draw, for these two values
    void SetThumbPosition(const Transform& space, Vector3 point);
    void tell_of_change();
    void tell_of_release();
    static engine::Component* collider_of(const engine::Component* beside);  // solid or flat

    Ref<UIWidget> mBG, mFG;
    float mValue = 1;
    FillDirection mFill = FillDirection::LeftToRight;
    bool mIsDirty = false;
    Ref<Camera> mCam;

private:
    void show_foreground();
    void place_thumb();
};

}  // namespace client
