// `ScreenCover`: a texture widget over the whole screen and above all windows, in a panel of its
// own under the UI's root. It is what transitions draw with; its owner removes it before it ends.
#pragma once

#include <string_view>

#include "ui/toolkit/ui_types.h"

namespace client {

class UITexture;

class ScreenCover {
public:
    // In place of the one before. Null, with a logged error, while there is no UI.
    UITexture* build(std::string_view name);
    void remove();

    UITexture* widget() const;  // null once it is gone, whoever ended it

private:
    Ref<SceneObject> panel_;
    Ref<UITexture> widget_;
};

// How far a phase of that length is after so many seconds, from 0 to 1. One of 0 s is over at once.
float share_of_phase(float seconds, float length);

}  // namespace client
