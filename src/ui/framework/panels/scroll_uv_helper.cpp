/*
 * Scrolls a texture by moving its UV rectangle each frame, and keeps its fill equal to that of a
 * sprite. `start` looks up whichever of the two wasn't set; `update` does nothing while either is
 * missing.
 */
#include "ui/framework/panels/scroll_uv_helper.h"

#include <cmath>

#include "core/log/vlog.h"
#include "engine/application/time.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/sprites/ui_sprite.h"
#include "ui/toolkit/sprites/ui_texture.h"

namespace client {
namespace {

// After so many whole textures the picture looks the same, and a float can still add the small way
// of one frame.
constexpr float kRound = 1000;

}  // namespace

void ScrollUVHelper::start() {
    // The sprite is sought on this object only, the texture also among its children.
    if (!uiSprite) uiSprite = object().component<UISprite>();
    if (!uiSprite)
        VLog::LogError("ScrollUVHelper's uiSprite Can't be null!, nodeName = {0}", name());
    if (!uiTexture) uiTexture = object().component_in_children<UITexture>();
    if (!uiTexture) {
        VLog::LogError("ScrollUVHelper's UITexture Can't be null!, nodeName = {0}", name());
    }
}

void ScrollUVHelper::update() {
    if (!uiTexture || !uiSprite) return;
    // The size is read once, at the first update, and the offset starts at 0; later changes to the
    // texture's rectangle are overwritten.
    if (!shown_) shown_ = Rect{0, 0, uiTexture->uvRect().width, uiTexture->uvRect().height};
    // `fmod` keeps the sign, so both directions wrap: 1000.5 becomes 0.5 and -1000.5 becomes -0.5.
    shown_->x = std::fmod(shown_->x + engine::Time::delta() * speedX, kRound);
    shown_->y = std::fmod(shown_->y + engine::Time::delta() * speedY, kRound);
    uiTexture->set_fillAmount(uiSprite->fillAmount());
    uiTexture->set_uvRect(*shown_);
}

void ScrollUVHelper::describe(engine::Describe<ScrollUVHelper>& c) {
    c.base<Component>()
        .setting<&ScrollUVHelper::uiTexture>("uiTexture")
        .setting<&ScrollUVHelper::uiSprite>("uiSprite")
        .setting<&ScrollUVHelper::speedX>("speedX")
        .setting<&ScrollUVHelper::speedY>("speedY");
}

}  // namespace client
