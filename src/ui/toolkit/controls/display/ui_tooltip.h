// `UITooltip`: the one window that explains what the pointer rests on.
//
//     listener.on_tooltip = function(_, show) UITooltip.Show(show and "Sell" or "") end
//
// It opens below and right of the pointer, as far as the view has room, and goes by itself when the
// UI camera's tooltip object changes. The background takes the size of the text, plus its border.
#pragma once

#include <string_view>

#include "engine/scene/component.h"
#include "ui/toolkit/ui_types.h"

namespace client {

class UILabel;
class UISprite;

class UITooltip : public engine::Component {
public:
    static void Show(std::string_view text);  // an empty one hides it
    static void Hide() { Show({}); }
    static bool isVisible();  // shown, or on its way there

    Ref<Camera> uiCamera;  // that of its layer, unless set
    Ref<UILabel> text;
    Ref<UISprite> background;
    float appearSpeed = 10;
    bool scalingTransitions = true;  // it shrinks and slides into place as it fades in

    void awake() override;
    void start() override;
    void update() override;

    static void describe(engine::Describe<UITooltip>& c);

private:
    void SetText(std::string_view words);
    void fit_background();
    void go_to_pointer();
    void apply_fade();

    Ref<SceneObject> mTooltip;
    float mTarget = 0, mCurrent = 0;
    Vector3 mPos{0};  // when it is fully there
    Vector2 mSize{0};
};

}  // namespace client
