// `UIExFrameASprite`: a sprite that shows a list of its atlas's sprites one after the other, by the
// game's time.
//
//     UIExFrameASprite::CreateFrameEffect("sparks", parent, "sparks", 12);    // "001" to "012"
//
// It always fetches its atlas by name. A frame stays until more than the interval has passed; what
// is over doesn't count for the next.
#pragma once

#include <vector>

#include "ui/toolkit/sprites/ui_sprite.h"

namespace client {

class UIExFrameASprite : public UISprite {
public:
    enum class PlayStyle { Once, Loop, None };

    std::vector<std::string> mSprites;  // counted at its start, and by the operations below
    float mIntervalSec = 0.3333f;
    bool frameEffect = false;  // its atlas lies among the effects

    PlayStyle playStyle() const { return mPlayStyle; }
    void set_playStyle(PlayStyle style);  // and plays
    void Play() { mStopPlaying = false; }
    void Stop() { mStopPlaying = true; }
    void ResetToBegin() { currentFrame = 0; }  // what it shows changes with the next frame
    void SetIntervalSec(float seconds) { mIntervalSec = seconds; }

    int spriteCount() const { return static_cast<int>(mSprites.size()); }
    void AddSprite(std::string name);  // what it shows already becomes the first
    void ChangeSprite(int index, std::string name);
    void RemoveSprite(std::string_view name);
    const std::string& SpriteName() const { return spriteName(); }
    void set_SpriteName(std::string name);  // shows it, as the first frame
    void Clear();                           // the frames too

    // A size that is set stays when the atlas comes.
    void set_width(int width) override;
    void set_height(int height) override;

    void InitAtlas() override;

    // Both are null without a parent. An effect has at most 9,999 frames.
    static UIExFrameASprite* Create(std::string_view name, SceneObject* parent, std::string atlas);
    static UIExFrameASprite* CreateFrameEffect(std::string_view name, SceneObject* parent,
                                               std::string atlas, int spriteLength);

    void awake() override;

    static void describe(engine::Describe<UIExFrameASprite>& c);

protected:
    void OnStart() override;
    void OnUpdate() override;

private:
    void show_next();

    PlayStyle mPlayStyle = PlayStyle::Loop;
    int currentFrame = 0, mSpriteCount = 0;
    float mSecTime = 0;
    bool mStopPlaying = false;
};

}  // namespace client
