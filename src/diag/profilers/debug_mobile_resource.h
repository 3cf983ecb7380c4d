// `DebugMobileResource`: on a desktop that runs the game with a phone's resources, this would make
// their shaders fit. Here they fit as they are, so none of it changes anything.
#pragma once

#include <string>

#include "ui/toolkit/bridge/res_common.h"

namespace engine {
class Material;
class SceneObject;
}  // namespace engine

namespace client {

class DebugMobileResource {
public:
    static inline bool mSimulateMobileResMode = false, mForceUseLocalShader = false;

    static const std::string& m_Platform() { return ResCommon::m_Platform; }
    static void HandleMobileAllResourceShader() {}
    static void HandleMobileResourceShader(engine::SceneObject* /*object*/) {}
    static void HandleMobileResourceShader(engine::Material* /*material*/) {}
};

}  // namespace client
