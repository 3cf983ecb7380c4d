/*
 * Publishes a light, a projection plane with its direction and colour, and two picture adjustments
 * as global shader values, all in one call. Directions go through `direction_of` and get 0 as
 * their fourth number; colours and plain numbers go out as stored. Changing a field has no effect
 * on shaders until `ApplyUniform` runs again.
 */
#include "render/lighting/scene_model_light_k19.h"

#include "engine/graphics/shading/shader_globals.h"
#include "engine/object/describe.h"
#include "engine/rotations.h"
#include "engine/scene/transform.h"

namespace client {

// Points the way the light travels, whereas `ModelLightSet` publishes the way towards its light.
engine::Vector3 SceneModelLightK19::lightDir() const { return transform().forward(); }

void SceneModelLightK19::ApplyUniform() {
    // Made once and then kept: if the object moves later, the plane stays where it was first made.
    if (!projectionPlane) projectionPlane.emplace().position = transform().position();
    const auto unit = [](engine::Vector3 way) {
        return engine::Vector4(engine::direction_of(way), 0);
    };
    engine::ShaderGlobals& globals = engine::shader_globals();
    globals.set("_CustomLightIntensity", lightIntensity);
    globals.set("_CustomLightColor", lightCol);
    globals.set("_CustomLightDir", unit(lightDir()));
    globals.set("_Point", engine::Vector4(projectionPlane->position, 0));
    globals.set("_Normal", unit(projectionPlane->normal()));
    // With the default rotations the plane's normal points up and this points down, so models are
    // projected straight down onto a level plane.
    globals.set("_ProjDir", unit(projDir()));
    globals.set("_ProjColor", projCol);
    globals.set("_SceneModelSaturation", sceneModelSaturation);
    globals.set("_SceneModelContrast", sceneModelContrast);
}

void SceneModelLightK19::ProjectionPlane::describe(engine::Describe<ProjectionPlane>& c) {
    c.stored<&ProjectionPlane::position>("position").stored<&ProjectionPlane::rotation>("rotation");
}

void SceneModelLightK19::describe(engine::Describe<SceneModelLightK19>& c) {
    using S = SceneModelLightK19;
    c.base<Component>()
        .stored<&S::projectionPlane>("projectionPlane")
        .stored<&S::projRotation>("projRotation")
        .stored<&S::projCol>("projCol")
        .stored<&S::lightIntensity>("lightIntensity")
        .stored<&S::lightCol>("lightCol")
        .stored<&S::sceneModelSaturation>("sceneModelSaturation")
        .stored<&S::sceneModelContrast>("sceneModelContrast")
        .handler<&S::ApplyUniform>("ApplyUniform");
}

}  // namespace client
