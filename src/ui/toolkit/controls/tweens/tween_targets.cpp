/*
 * Picks the one thing on an object that a tint goes to, then reads and writes its colour. `find`
 * must run before `color` and `set_color`, which use the references it leaves; a UI component is
 * handed back to the caller instead.
 */
#include "ui/toolkit/controls/tweens/tween_targets.h"

#include "engine/graphics/lights/light.h"
#include "engine/graphics/sprites/sprite_renderer.h"
#include "engine/object/describe.h"

namespace client {

engine::Component* TintTarget::find(SceneObject& object, const engine::ClassInfo& type,
                                    bool or_light) {
    // A search that found nothing counts too: later calls return null without looking again.
    if (std::exchange(searched_, true)) return in_ui_.get();
    if ((in_ui_ = object.component(type))) return in_ui_.get();
    if ((sprite_ = object.component<engine::SpriteRenderer>())) return nullptr;
    auto* const renderer = object.component<engine::Renderer>();
    if (renderer && (material_ = renderer->material())) return nullptr;
    if (or_light && (light_ = object.component<engine::Light>())) return nullptr;
    in_ui_ = object.component_in_children(type);
    return in_ui_.get();
}

std::optional<Color> TintTarget::color() const {
    if (sprite_) return sprite_->color();
    if (material_) return material_->get<Color>("_Color");
    if (light_) return light_->color;
    return std::nullopt;
}

void TintTarget::set_color(Color color) {
    if (sprite_) sprite_->set_color(color);
    if (material_) material_->set("_Color", color);
    if (!light_) return;
    light_->color = color;
    // Channels of 0.003 each add up to 0.009, which turns the light off.
    light_->set_enabled(color.r + color.g + color.b > 0.01f);
}

}  // namespace client
