/*
 * Finds the renderer once at the start, then hands it the object's current inverse transform on
 * each update; without a renderer it does nothing.
 */
#include "effects/props/decals.h"

#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"

namespace client {

void Decals::start() { render = object().component<engine::Renderer>(); }

void Decals::update() {
    static const engine::Property kWorldToObject = "__WorldToObject";
    if (!render) return;
    props.set(kWorldToObject, transform().world_to_local());
    render->set_property_block(&props);
}

void Decals::describe(engine::Describe<Decals>& c) { c.base<Component>(); }

}  // namespace client
