// `UISpriteAnimation` and `UI2DSpriteAnimation`: show pictures one after the other, over and over
// or up to the last. With fewer than two, or a rate below 1, they leave the picture alone.
#pragma once

#include <string>
#include <vector>

#include "engine/scene/component.h"
#include "ui/toolkit/ui_types.h"

namespace engine {
class Sprite;
class SpriteRenderer;
}  // namespace engine

namespace client {

class UI2DSprite;
class UIAtlas;
class UISprite;

class FrameAnimation : public engine::Component {
public:
    int framesPerSecond;
    bool loop = true;

    bool isPlaying() const { return mActive; }
    void Play() { mActive = true; }
    void Pause() { mActive = false; }
    void ResetToBeginning();  // and plays

protected:
    explicit FrameAnimation(int rate) : framesPerSecond(rate) {}

    virtual int frame_count() = 0;
    virtual void show(std::size_t frame) = 0;
    void advance(float seconds);

    template <typename Kind>
    static engine::Describe<Kind>& describe_playing(engine::Describe<Kind>& c);

private:
    bool mActive = true;
    bool shown_ = false;
    int mIndex = 0;
    double mDelta = 0;  // of the way to the next frame
};

// Of the `UISprite` on its object: the sprites of its atlas whose names begin alike, by name.
class UISpriteAnimation : public FrameAnimation {
public:
    UISpriteAnimation() : FrameAnimation(30) {}

    bool mSnap = true;  // the sprite takes each picture's size

    const std::string& namePrefix() const { return mPrefix; }
    void set_namePrefix(std::string prefix);
    int frames() { return frame_count(); }
    void RebuildSpriteList();  // happens by itself for another atlas

    void update() override;

    static void describe(engine::Describe<UISpriteAnimation>& c);

private:
    int frame_count() override;
    void show(std::size_t frame) override;
    UIAtlas* atlas();

    std::string mPrefix;
    Ref<UISprite> mSprite;
    Ref<UIAtlas> listed_;
    std::vector<std::string> mSpriteNames;
};

// Of the `UI2DSprite` or the sprite renderer on its object.
class UI2DSpriteAnimation : public FrameAnimation {
public:
    UI2DSpriteAnimation() : FrameAnimation(20) {}

    std::vector<Ref<engine::Sprite>> frames;
    bool ignoreTimeScale = true;

    void update() override;

    static void describe(engine::Describe<UI2DSpriteAnimation>& c);

private:
    int frame_count() override { return int(frames.size()); }
    void show(std::size_t frame) override;
};

}  // namespace client
