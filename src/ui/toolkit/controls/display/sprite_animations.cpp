/*
 * Turns passing time into frame numbers and shows the frame when the number changes. `update`
 * gives its seconds to `advance`, which asks the kind for `frame_count` and calls its `show`. One
 * kind finds sprite names in an atlas, the other has a list of sprites; position and playing state
 * live in the shared base.
 */
#include "ui/toolkit/controls/display/sprite_animations.h"

#include <cmath>

#include "engine/graphics/sprites/sprite_renderer.h"
#include "engine/object/describe.h"
#include "ui/toolkit/controls/tweens/tween_targets.h"
#include "ui/toolkit/sprites/ui_2d_sprite.h"
#include "ui/toolkit/sprites/ui_atlas.h"
#include "ui/toolkit/sprites/ui_sprite.h"
#include "ui/toolkit/tools/real_time.h"

namespace client {

void FrameAnimation::ResetToBeginning() {
    mActive = true;
    mIndex = 0;
    mDelta = 0;
    // With too few frames this stays false, so the first frame still shows once there are enough.
    shown_ = frame_count() > 1;
    if (shown_) show(0);
}

void FrameAnimation::advance(float seconds) {
    const int count = mActive ? frame_count() : 0;
    if (count < 2 || framesPerSecond < 1) return;
    double steps = 0;
    // The fraction is carried over: at 30 a second, 0.05 s is 1.5 frames, one step now and about
    // half a frame kept.
    mDelta = std::modf(mDelta + double(seconds) * framesPerSecond, &steps);
    const double reached = mIndex + steps;
    // With four frames, reaching 4 means the last has had its full time: it stops on frame 3, or
    // with `loop` goes on at 0.
    if (!loop && reached >= count) mActive = false;
    const int index = int(loop ? std::fmod(reached, count) : std::min(reached, count - 1.0));
    if (std::exchange(mIndex, index) == index && shown_) return;
    shown_ = true;
    show(std::size_t(index));
}

template <typename Kind>
engine::Describe<Kind>& FrameAnimation::describe_playing(engine::Describe<Kind>& c) {
    c.template base<Component>().template setting<&Kind::loop>("loop");
    // Not stored here, since the kinds store the rate under different names, `framesPerSecond` and
    // `framerate`.
    return c.template property<&Kind::framesPerSecond>("framesPerSecond")
        .template handler<&Kind::Play>("Play")
        .template handler<&Kind::Pause>("Pause")
        .template handler<&Kind::ResetToBeginning>("ResetToBeginning");
}

void UISpriteAnimation::set_namePrefix(std::string prefix) {
    mPrefix = std::move(prefix);
    // `frame_count` notices only another atlas, not another prefix.
    RebuildSpriteList();
}

UIAtlas* UISpriteAnimation::atlas() {
    const UISprite* const sprite = kept_component(mSprite, *this);
    return sprite ? sprite->atlas() : nullptr;
}

void UISpriteAnimation::RebuildSpriteList() {
    mSpriteNames.clear();
    listed_ = atlas();
    if (!listed_) return;
    for (const UIAtlas::Entry& sprite : listed_->spriteList()) {
        if (sprite->name.starts_with(mPrefix)) mSpriteNames.push_back(sprite->name);
    }
    // Sorted as text, so "walk10" comes before "walk2" unless the numbers have leading zeros.
    std::ranges::sort(mSpriteNames);
}

int UISpriteAnimation::frame_count() {
    if (listed_ != Ref(atlas())) RebuildSpriteList();
    return int(mSpriteNames.size());
}

void UISpriteAnimation::show(std::size_t frame) {
    // Both callers ask for `frame_count` first, which looks up `mSprite` through `atlas`.
    UISprite& sprite = *mSprite;
    sprite.set_spriteName(mSpriteNames[frame]);
    if (mSnap) sprite.MakePixelPerfect();
}

void UISpriteAnimation::update() { advance(RealTime::deltaTime()); }

void UISpriteAnimation::describe(engine::Describe<UISpriteAnimation>& c) {
    using A = UISpriteAnimation;
    describe_playing(c)
        .stored<&A::framesPerSecond>("framesPerSecond")
        .stored<&A::mPrefix>("namePrefix")
        .stored<&A::mSnap>("mSnap")
        .property<&A::namePrefix, &A::set_namePrefix>("namePrefix")
        .property<&A::frames>("frames")
        .property<&A::isPlaying>("isPlaying")
        .function<&A::Play>("Play")
        .function<&A::Pause>("Pause")
        .function<&A::ResetToBeginning>("ResetToBeginning")
        .function<&A::RebuildSpriteList>("RebuildSpriteList");
}

void UI2DSpriteAnimation::show(std::size_t frame) {
    if (auto* const widget = object().component<UI2DSprite>()) {
        widget->set_nextSprite(frames[frame].get());
    } else if (auto* const renderer = object().component<engine::SpriteRenderer>()) {
        renderer->set_sprite(frames[frame].get());
    }
}

void UI2DSpriteAnimation::update() {
    advance(ignoreTimeScale ? RealTime::deltaTime() : engine::Time::delta());
}

void UI2DSpriteAnimation::describe(engine::Describe<UI2DSpriteAnimation>& c) {
    describe_playing(c)
        .stored<&UI2DSpriteAnimation::framesPerSecond>("framerate")
        .stored<&UI2DSpriteAnimation::ignoreTimeScale>("ignoreTimeScale")
        .stored<&UI2DSpriteAnimation::frames>("frames");
}

}  // namespace client
