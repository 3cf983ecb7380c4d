// `WidgetPools`: widgets that are made ahead, a few in each frame, for the toolkit's `Create`
// functions. They sleep below an inactive object, and never come back once they are taken.
#pragma once

#include <deque>

#include "ui/toolkit/ui_types.h"

namespace client {

class UIButton;
class UILabel;
class UISprite;
class UITexture;

class WidgetPools {
public:
    // Once a frame. Filling begins in every 15th frame after the first 60, and goes on until
    // buttons, sprites and labels have that size; textures are only made along with those.
    void update(SceneObject& holder, int size);

    // Null when it is empty. The oldest label, and of the others the newest.
    UIButton* GetButtonFromPool();
    UISprite* GetSpriteFromPool();
    UILabel* GetLabelFromPool();
    UITexture* GetUITextureFromPool();

private:
    std::deque<Ref<UIButton>> mUIButtonPool;
    std::deque<Ref<UISprite>> mSpritePool;
    std::deque<Ref<UILabel>> mLabelPool;  // the newest first
    std::deque<Ref<UITexture>> mTexturePool;
    bool filling_ = false;
};

}  // namespace client
