/*
 * Keeps a stock of ready widgets below an inactive holder, so that the toolkit can take one
 * instead of making it. `update` adds to the pools while the stock is short, and the getters hand
 * widgets out through `take_last`.
 */
#include "ui/framework/windows/widget_pools.h"

#include "engine/application/time.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/input/ui_button.h"
#include "ui/toolkit/sprites/ui_sprite.h"
#include "ui/toolkit/sprites/ui_texture.h"
#include "ui/toolkit/text/ui_label.h"

namespace client {
namespace {

constexpr int kEachFrame = 3;
constexpr std::uint32_t kQuietFrames = 60, kFramesBetweenChecks = 15;

template <typename T>
T* take_last(std::deque<Ref<T>>& pool) {
    while (!pool.empty()) {
        T* const widget = pool.back().get();
        pool.pop_back();
        // The widget was destroyed while it lay in the pool.
        if (!widget) continue;
        widget->object().set_active(true);
        return widget;
    }
    return nullptr;
}

}  // namespace

void WidgetPools::update(SceneObject& holder, int size) {
    const std::uint32_t frame = engine::Time::frame();
    // Frame 75 is the first that can start the filling: it is past 60 and a multiple of 15.
    if (!filling_ && (frame <= kQuietFrames || frame % kFramesBetweenChecks != 0)) return;
    const auto is_short = [size](const auto& pool) { return std::ssize(pool) < size; };
    filling_ = is_short(mUIButtonPool) || is_short(mSpritePool) || is_short(mLabelPool);
    if (!filling_) return;

    const auto top_up = [&](const auto& pool, auto add_one) {
        if (!is_short(pool)) return;
        // Goes past the size by up to two: with a size of 100, a pool of 99 ends at 102.
        for (int i = 0; i < kEachFrame; ++i) add_one();
    };
    top_up(mUIButtonPool,
           [&] { mUIButtonPool.emplace_back(UIButton::Create(&holder))->label()->set_text(""); });
    top_up(mTexturePool, [&] { mTexturePool.emplace_back(UITexture::Create(&holder)); });
    top_up(mSpritePool, [&] { mSpritePool.emplace_back(UISprite::Create("sprite", &holder)); });
    top_up(mLabelPool, [&] { mLabelPool.emplace_front(UILabel::Create(&holder)); });
}

UIButton* WidgetPools::GetButtonFromPool() { return take_last(mUIButtonPool); }
UISprite* WidgetPools::GetSpriteFromPool() { return take_last(mSpritePool); }
UILabel* WidgetPools::GetLabelFromPool() { return take_last(mLabelPool); }
UITexture* WidgetPools::GetUITextureFromPool() { return take_last(mTexturePool); }

}  // namespace client
