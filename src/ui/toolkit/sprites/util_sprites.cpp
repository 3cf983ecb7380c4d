/*
 * Finds a named child and returns its `UISprite`, either as it is or added where missing; both
 * functions return null when there is no such child.
 */
#include "core/util/util.h"
#include "engine/object/describe.h"
#include "ui/toolkit/sprites/ui_sprite.h"
#include "ui/toolkit/tools/wdgt_tools.h"

namespace client {

engine::Component* Util::GetChildUISprite(SceneObject* go, std::string_view name) {
    const SceneObject* const child = GetChild(go, name);
    return child ? child->component<UISprite>() : nullptr;
}

engine::Component* Util::AddSlicedSpriteComponent(SceneObject* go, std::string_view name) {
    SceneObject* const child = GetChild(go, name);
    return child ? WDGTTools::AddMissingComponent<UISprite>(*child) : nullptr;
}

}  // namespace client
