// Turns a script's description of spring bones into components on a model's object and its bones.
//
// Chains, colliders and exclusions whose bones aren't found are left out without a word. A bone has
// one collider of each kind, which all chains share and the last description sets; it stays when
// the controller is removed.
#pragma once

#include "model/springbone/spring_bone_controller.h"
#include "model/springbone/spring_bone_info.h"

namespace client {

// A new controller on the model's object with every call.
SpringBoneController* add_spring_bones(engine::Transform& model,
                                       const SpringBoneControllerInfo& info, SpBoneQuality quality);

// With its chains, before the call returns. Null is fine.
void remove_spring_bones(SpringBoneController* controller);

}  // namespace client
