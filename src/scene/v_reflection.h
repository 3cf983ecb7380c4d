// `VReflection`: makes its object a mirror. The plane goes through the object and faces its up.
//
//     floor:AddComponent(VReflection).textureSize = 512       -- its shader is "Scene/Mirror"
//
// Whenever the main camera is about to draw the object, all that stands before the plane is drawn
// reflected into a square texture, but for the layer "Terrain". The materials of the object and of
// all below it get that as "_ReflectionTex", and as "_ProjMatrix" the way into it from the object's
// unscaled axes. Texture and cameras end when the component is switched off.
#pragma once

#include <cstdint>
#include <map>

#include "engine/math.h"
#include "engine/scene/component.h"

namespace engine {
class Camera;
}

namespace client {

class VReflection : public engine::Component {
public:
    bool disablePixelLights = true;
    int textureSize = 1024;
    float clipPlaneOffset = 0.07f;  // the plane lies so far before the object
    std::uint32_t reflectLayers = ~0u;

    void will_render() override;
    void disable() override;
    static void describe(engine::Describe<VReflection>& c);

private:
    engine::Camera& CreateMirrorObjects(const engine::Camera& source);
    void render(engine::Camera& mirror, const engine::Camera& source) const;
    engine::Matrix4x4 lookup_matrix(const engine::Camera& source) const;

    std::map<std::uint32_t, engine::Ref<engine::Camera>> m_ReflectionCameras;  // by source's id
    engine::Ref<engine::RenderTexture> m_ReflectionTexture;
};

}  // namespace client
