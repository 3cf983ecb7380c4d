// `UIButton`: sits on a sprite, shrinks while it is pressed, and springs back.
//
//     local ok = UIButton.Create("ok", window, "common", "button", "OK", 160, 60, true)
//     ok:BindClickEvent(function(object) ... end)
//
// The script's click comes once for each press: when the button has sprung back, at the release for
// one that doesn't scale, or with the next press if that comes sooner. It also comes for a release
// outside. It is called off
//   - by a drag of more than 10 pixels in one frame, and when the system takes the finger away;
//   - by hiding the button, unless it shows again within the frame, and in its place: so scripts
//     refresh their rows (`tapped_place.h`);
//   - by `isEnabled`, as long as that is false, unless it answers the button's own press.
// The list `onClick` is apart from that, and runs with the camera's "OnClick".
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/lua/values.h"
#include "ui/toolkit/input/event_delegate.h"
#include "ui/toolkit/input/tapped_place.h"
#include "ui/toolkit/input/ui_widget_container.h"
#include "ui/toolkit/ui_types.h"

namespace client {

class TweenColor;
class TweenScale;
class UILabel;
class UISprite;

class UIButton : public UIWidgetContainer {
public:
    static UIButton* Create(SceneObject* parent);
    // From the pool if that has one, above all that the parent has; null without a parent. Without
    // a size it takes its picture's.
    static UIButton* Create(std::string_view name, SceneObject* parent, std::string atlas,
                            std::string_view spriteName, std::string_view labelText, int width,
                            int height, bool enableScale);

    EventDelegate::List onClick;
    static inline Ref<UIButton> current;  // whose list runs; no other's does meanwhile

    // All but the sound get the button's object. Only a button that scales sounds.
    engine::LuaFunction mClickCallBack, onPress, onRelease, onPlaySound;
    static inline engine::LuaFunction onPlayDefaultSound;
    void ClearAllEvent();

    // With both, the script's "OverallOnClickCall" hears of a click first.
    bool isReaponseClose = false;
    static inline bool GlobalOpenReaponseClose = false;

    bool isEnabled() const;  // also its collider, which is what the setter switches
    void set_isEnabled(bool enabled);
    void EnableScale();
    void DisableScale();

    // For all buttons, while they are pressed.
    static void SetScaleProportion(float x, float y, float z);
    static void SetPressColor(Color color);
    void UpdateColor(bool pressed);

    UISprite* sprite();
    void set_sprite(UISprite* sprite);
    UILabel* label();  // made when it has none
    void set_label(UILabel* label);
    TweenScale* tweenScale();

    const std::string& atlasName() const { return mAtlasName; }
    void set_atlasName(std::string name);
    // Reading and writing both fit a collider to the sprite.
    virtual std::string normalSprite();
    virtual void set_normalSprite(std::string_view name);
    void SetSprite(std::string_view name);
    bool pixelSnap = false;  // a new picture gives it its size

    int depth();  // the sprite's; the label lies just above
    void set_depth(int depth);
    int LogicTag();
    void set_LogicTag(int tag);

    void enable() override;
    void disable() override;
    void end() override { ClearAllEvent(); }

    static void describe(engine::Describe<UIButton>& c);

private:
    enum class Press { None, Held, Springing };

    void OnPress(bool pressed);
    void OnClick();
    void OnDrag(Vector2 delta);
    void press();
    void release();
    void spring_back();
    void fall_due();
    void end_press();
    void deliver_click();
    TweenColor* fading_back() const;
    bool is_tinted() const;
    void go_on_tinted(Color tint);
    void OnReuse();
    void outlast_reuse(bool same);
    TweenScale* scaling() { return mEnableScale ? tweenScale() : nullptr; }
    void OnInit();
    void add_label(std::string_view text, SceneObject* above);

    Ref<UISprite> mSprite;
    Ref<UILabel> mLabel;
    Ref<TweenScale> mTweenScale;
    std::string mNormalSprite, mAtlasName;
    std::optional<Color> unpressed_;  // its picture's colour, once a press has tinted it
    bool mEnableScale = true;
    Press press_ = Press::None;
    TappedPlace place_{*this, [this](bool same) { outlast_reuse(same); }};
    bool owes_click_ = false;  // to the script, for that press
    bool called_off_ = false;  // by disabling it, as long as it stays so
};

// Only another name, for layouts.
class ExUIButton : public UIButton {
public:
    static void describe(engine::Describe<ExUIButton>& c);
};

}  // namespace client
