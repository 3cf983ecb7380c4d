/*
 * Describes the three hook components to the engine, with their base and no properties of their
 * own, and lets the GUI hook drop its listeners by replacing its four events with empty ones.
 */
#include "effects/story/story_hooks.h"

#include "engine/object/describe.h"

namespace client {

void CinemaGUIBehavior::OnDestory() {
    onUIOpen = {};
    onUIClose = {};
    onUIEffect = {};
    onCommonEvent = {};
}

void ImageEffectDelegate::describe(engine::Describe<ImageEffectDelegate>& c) {
    c.base<Component>();
}
void ModelEffectDelegate::describe(engine::Describe<ModelEffectDelegate>& c) {
    c.base<Component>();
}
void CinemaGUIBehavior::describe(engine::Describe<CinemaGUIBehavior>& c) { c.base<Component>(); }

}  // namespace client
