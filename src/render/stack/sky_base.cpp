/*
 * Describes the mesh, the materials and the light of a sky to the engine, and holds the
 * constructor and destructor of their class.
 */
#include "render/stack/sky_base.h"

#include "engine/graphics/meshes/mesh.h"
#include "engine/graphics/shading/material.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"

namespace client {

// Defined here, where Mesh and Material are complete; the header just declares their names.
SkyBase::SkyBase() = default;
SkyBase::~SkyBase() = default;

void SkyBase::describe(engine::Describe<SkyBase>& c) {
    // The six members are listed twice, once as stored and once as properties, so a new one needs
    // both lines.
    c.base<Component>()
        .stored<&SkyBase::skyMesh>("skyMesh")
        .stored<&SkyBase::skyMat>("skyMat")
        .stored<&SkyBase::blitMat>("blitMat")
        .stored<&SkyBase::lightshaftMat>("lightshaftMat")
        .stored<&SkyBase::clearlightshaftMat>("clearlightshaftMat")
        .stored<&SkyBase::sun>("sun")
        .property<&SkyBase::skyMesh>("skyMesh")
        .property<&SkyBase::skyMat>("skyMat")
        .property<&SkyBase::blitMat>("blitMat")
        .property<&SkyBase::lightshaftMat>("lightshaftMat")
        .property<&SkyBase::clearlightshaftMat>("clearlightshaftMat")
        .property<&SkyBase::sun>("sun");
}

}  // namespace client
