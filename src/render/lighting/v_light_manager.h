// `VLightManager`: hands the active `VLight`s to all shaders, the first four of each kind in the
// order in which they came. Empty slots are zero.
//
//     VLightNum, VPointLightNum            how many count: at most 1 at level 0, 2 at 1, else 4
//     VLightColor[4], VPointLightColor[4]  colour times intensity, in linear space
//     VLightDir[4]                         towards the light
//     VPointLightDir[4]                    its place in the world, and its range
//
// At level 0 the first directional light that is marked `LowProfilerLight` takes slot 0. A manager
// ends with its scene; the level lasts.
#pragma once

#include <vector>

#include "engine/scene/component.h"

namespace client {

class VLight;

class VLightManager : public engine::Component {
public:
    // The one in use, else one of the scene, else a new one on the object "LightManager".
    static VLightManager& Instance();

    // Neither makes a manager. A scene's last lights may end after theirs: no light is left then.
    static void SetLevel(int level);
    static void take_out(VLight& light);

    void Init();  // its lights become those on and below its object
    void AddLight(VLight& light);
    void RemoveLight(VLight& light);

    void Reset();  // all three
    void SetLightNumber();
    void SetLightColor();
    void SetLightDir();

    static void describe(engine::Describe<VLightManager>& c);

private:
    std::vector<engine::Ref<VLight>> lights, pointLights;
};

}  // namespace client
