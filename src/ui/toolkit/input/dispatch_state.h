// What the source files of `UICamera` share, and nobody else sees.
#pragma once

#include <array>

#include "engine/scene/scene_object.h"
#include "ui/toolkit/input/ui_camera.h"

namespace client::dispatch {

struct State {
    std::vector<UICamera*> list;
    std::array<UICamera::Pointer, 3> mMouse{std::make_shared<UICamera::MouseOrTouch>(),
                                            std::make_shared<UICamera::MouseOrTouch>(),
                                            std::make_shared<UICamera::MouseOrTouch>()};
    std::vector<int> mTouchIDs;  // of `activeTouches`
    engine::Key mCurrentKey = engine::Key('0');
    Ref<SceneObject> mHover, mSelected, mTooltip, mRayHitObject;
    std::vector<engine::RayHit> hits;  // room for those of the next ray
    bool mInputFocus = false;
    bool mUsingTouchEvents = true;  // there were fingers in the last frame
    float mTooltipTime = 0;         // when the tooltip is due; 0 also rules out a long press
    float mNextEvent = 0;           // an axis doesn't repeat before
    int mNotifying = 0;
    int touch_hook = 1;  // a number for each that scripts install
    int mWidth = 0, mHeight = 0;
    std::function<void()> due;  // the click or drop of the release that is being told
};
extern State state;

// The callback, then the message.
template <typename... Parameters, typename... Value>
void announce(CallbackField<SceneObject*, Parameters...>& callback, std::string_view name,
              Ref<SceneObject> object, const Value&... value) {
    callback(object.get(), value...);
    UICamera::Notify(object.get(), name, value...);
}

void end_selection();    // tells the selected object, if there is one
void begin_selection();  // likewise

}  // namespace client::dispatch
