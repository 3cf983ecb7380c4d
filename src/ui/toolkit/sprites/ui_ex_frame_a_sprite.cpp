/*
 * Plays a list of sprite names as an animation, by giving the widget the next name whenever an
 * interval has passed. `OnUpdate` adds up the frame time and calls `show_next`, which moves
 * `currentFrame` on and then loops or stops at the end. `mSprites` holds the names, and
 * `mSpriteCount` is a separate count that playback goes by, so code that changes the list has to
 * think of both. The two `Create` functions build such a sprite under a parent, the second with
 * numbered frames.
 */
#include "ui/toolkit/sprites/ui_ex_frame_a_sprite.h"

#include <algorithm>

#include "engine/application/time.h"
#include "engine/object/describe.h"
#include "ui/toolkit/sprites/ui_atlas.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {

// The atlas field is emptied before the base wakes, so the base doesn't start with what it held.
// Updates are asked for in every frame because the animation has to count time even when nothing
// about the widget changes.
void UIExFrameASprite::awake() {
    mAtlas = nullptr;
    set_every_frame(true);
    UISprite::awake();
}

void UIExFrameASprite::OnStart() {
    UISprite::OnStart();
    // The list can come from stored data without passing through `AddSprite`, and the count isn't
    // stored, so it is taken here.
    mSpriteCount = spriteCount();
}

void UIExFrameASprite::OnUpdate() {
    // A dirty sprite starts again first, which also renews the count that is tested below.
    if (dirty()) OnStart();
    UISprite::OnUpdate();
    // Time doesn't add up while the sprite is stopped, and a list of fewer than two has nothing to
    // play.
    if (mStopPlaying || mPlayStyle == PlayStyle::None || mSpriteCount < 2) return;
    mSecTime += engine::Time::delta();
    if (mSecTime > mIntervalSec) {
        // The excess is dropped, so one update shows one new frame at most. With an interval of
        // 0.3 and updates of 0.125 seconds, the third reaches 0.375 and the frame changes there.
        mSecTime = 0;
        show_next();
    }
}

// With three frames, the step after index 2 reaches 3. `Loop` goes back to 0; `Once` stops and
// leaves `currentFrame` at 3, past the end, so the last picture stays.
void UIExFrameASprite::show_next() {
    if (++currentFrame >= mSpriteCount) {
        mStopPlaying = mPlayStyle == PlayStyle::Once;
        currentFrame = mStopPlaying ? mSpriteCount : 0;
    }
    // Tested against the list itself, not `mSpriteCount`: this covers the end of `Once` and a list
    // that has become shorter than the count.
    if (currentFrame < spriteCount()) set_spriteName(mSprites[std::size_t(currentFrame)]);
}

// Calls `Play` even if the style is the one it had. With `None`, `OnUpdate` still shows no further
// frames.
void UIExFrameASprite::set_playStyle(PlayStyle style) {
    mPlayStyle = style;
    Play();
}

// The first name added to a widget that already shows a picture makes two frames: showing "a" and
// adding "b" gives "a", "b". If it shows none, the new name appears at once and is the only frame.
void UIExFrameASprite::AddSprite(std::string name) {
    if (mSprites.empty()) {
        if (spriteName().empty()) {
            set_spriteName(name);
        } else {
            mSprites.push_back(spriteName());
        }
    }
    mSprites.push_back(std::move(name));
    mSpriteCount = spriteCount();
}

void UIExFrameASprite::ChangeSprite(int index, std::string name) {
    if (index < 0 || index >= spriteCount()) return;
    // A single frame is never reached by playback, so it has to be shown here. In a longer list
    // the new name appears when its turn comes.
    if (spriteCount() == 1) set_spriteName(name);
    mSprites[std::size_t(index)] = std::move(name);
}

// Removes the first match only, so a name listed twice stays once. If the list is empty
// afterwards, the shown name is cleared too, even when nothing matched.
void UIExFrameASprite::RemoveSprite(std::string_view name) {
    if (const auto found = std::ranges::find(mSprites, name); found != mSprites.end()) {
        mSprites.erase(found);
    }
    mSpriteCount = spriteCount();
    if (mSprites.empty()) set_spriteName("");
}

// Sets the shown name and the first frame together, unlike `set_spriteName`, which differs only in
// case. An empty list gets an entry first, because `front` needs one.
void UIExFrameASprite::set_SpriteName(std::string name) {
    set_spriteName(name);
    if (mSprites.empty()) {
        mSprites.emplace_back();
        mSpriteCount = 1;
    }
    mSprites.front() = std::move(name);
}

void UIExFrameASprite::Clear() {
    UISprite::Clear();
    mSprites.clear();
}

// Setting either dimension gives up `PerfectAfterLoad` for both.
void UIExFrameASprite::set_width(int width) {
    PerfectAfterLoad = false;
    UISprite::set_width(width);
}

void UIExFrameASprite::set_height(int height) {
    PerfectAfterLoad = false;
    UISprite::set_height(height);
}

void UIExFrameASprite::InitAtlas() {
    // The lambda captures nothing and works on the sprite that it is handed, so `frameEffect` is
    // read again when it runs. The atlas must be set before `InitAfterLoadAtlas`.
    request_atlas(UIHelper::UIUseAsynDecode, frameEffect, [](UISprite& sprite) {
        auto& self = static_cast<UIExFrameASprite&>(sprite);
        self.set_atlas(self.fetch_atlas({}, self.frameEffect));
        self.InitAfterLoadAtlas();
    });
}

UIExFrameASprite* UIExFrameASprite::Create(std::string_view name, SceneObject* parent,
                                           std::string atlas) {
    if (!parent) return nullptr;
    auto* const sprite = WDGTTools::AddChild<UIExFrameASprite>(parent);
    sprite->set_name(name);
    // Set before the atlas name, so that whatever the name sets off already finds these flags.
    sprite->PerfectAfterLoad = sprite->ignoreBatch = true;
    sprite->set_AtlasName(std::move(atlas));
    sprite->set_depth(WDGTTools::CalculateNextDepth(parent));
    sprite->mIntervalSec = 0.3f;
    return sprite;
}

UIExFrameASprite* UIExFrameASprite::CreateFrameEffect(std::string_view name, SceneObject* parent,
                                                      std::string atlas, int spriteLength) {
    constexpr int kMostFrames = 9999;
    UIExFrameASprite* const sprite = Create(name, parent, std::move(atlas));
    if (!sprite) return nullptr;
    sprite->frameEffect = true;
    // Replaces the 0.3 seconds that `Create` has set.
    sprite->mIntervalSec = 0.15f;
    for (int frame = 1; frame <= std::min(spriteLength, kMostFrames); ++frame) {
        // Names have at least three digits: 7 gives "007", 42 gives "042" and 1000 stays "1000". A
        // length of zero or less adds no frames.
        sprite->AddSprite((frame < 10 ? "00" : frame < 100 ? "0" : "") + std::to_string(frame));
    }
    return sprite;
}

void UIExFrameASprite::describe(engine::Describe<UIExFrameASprite>& c) {
    // `mPlayStyle` is stored as a plain field, while the `playStyle` property goes through the
    // setter and so also calls `Play`.
    c.base<UISprite>()
        .stored<&UIExFrameASprite::mSprites>("mSprites")
        .stored<&UIExFrameASprite::mPlayStyle>("mPlayStyle")
        .stored<&UIExFrameASprite::mIntervalSec>("mIntervalSec")
        .stored<&UIExFrameASprite::frameEffect>("frameEffect")
        .property<&UIExFrameASprite::mSprites>("mSprites")
        .property<&UIExFrameASprite::mIntervalSec>("mIntervalSec")
        .property<&UIExFrameASprite::frameEffect>("frameEffect")
        .property<&UIExFrameASprite::spriteCount>("spriteCount")
        .property<&UIExFrameASprite::playStyle, &UIExFrameASprite::set_playStyle>("playStyle")
        .property<&UIExFrameASprite::SpriteName, &UIExFrameASprite::set_SpriteName>("SpriteName")
        .operation<&UIExFrameASprite::Play>("Play")
        .operation<&UIExFrameASprite::Stop>("Stop")
        .operation<&UIExFrameASprite::ResetToBegin>("ResetToBegin")
        .function<&UIExFrameASprite::SetIntervalSec>("SetIntervalSec", "seconds")
        .function<&UIExFrameASprite::AddSprite>("AddSprite", "name")
        .function<&UIExFrameASprite::ChangeSprite>("ChangeSprite", "index, name")
        .function<&UIExFrameASprite::RemoveSprite>("RemoveSprite", "name")
        .function<&UIExFrameASprite::Clear>("Clear")
        .function<&UIExFrameASprite::CreateFrameEffect>("CreateFrameEffect",
                                                        "name, parent, atlas, spriteLength")
        .enumeration<PlayStyle>(
            "PlayStyle",
            {{"Once", PlayStyle::Once}, {"Loop", PlayStyle::Loop}, {"None", PlayStyle::None}})
        .function<[](UIExFrameASprite& sprite) {
            sprite.OnSpriteInit();
            if (!sprite.mSprites.empty()) sprite.Play();
        }>("OnInit")
        .function<[](std::string_view name, SceneObject* parent, std::string atlas,
                     std::string_view /*sprite*/) {
            // The fourth argument is accepted but has no effect.
            return Create(name, parent, std::move(atlas));
        }>("Create", "name, parent, atlas, sprite");
}

}  // namespace client
