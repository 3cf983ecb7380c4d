// `FadeOutPlanarReflection`: a reflection for water, in which things fade with their height. The
// plane goes through the object and faces its up.
//
//     {"class": "FadeOutPlanarReflection", "reflectionMask": 16385}     beside "Scene/Water"
//
// Once a frame for each camera that draws the object, the layers of the mask, but for "Water", are
// drawn reflected, all with the shader "K5/ModelEffect/ReflectionModelWorldPos". The picture is as
// large as the first such camera's, and goes to the mesh renderer's material; a material without
// that property costs no drawing. The fade is published once, at the start, for all water at once.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/math.h"
#include "engine/scene/component.h"

namespace engine {
class Camera;
class Material;
}  // namespace engine

namespace client {

class FadeOutPlanarReflection : public engine::Component {
public:
    std::uint32_t reflectionMask = 0;
    engine::Color clearColor{0, 0, 0, 0};
    std::string reflectionSampler = "_ReflectionTex";
    float clipPlaneOffset = 0.07f;  // the plane lies so far above the object
    float MirrorFadeLength = 2.5f;  // nothing shows from that height on

    void start() override;
    void late_update() override { m_HelperCameras.clear(); }
    void will_render() override;
    void end() override;
    static void describe(engine::Describe<FadeOutPlanarReflection>& c);

private:
    void PlanarBeingRendered(const engine::Camera& source);
    void make_camera(const engine::Camera& source);
    void render(engine::Camera& mirror, const engine::Camera& source) const;

    engine::Ref<engine::Camera> m_ReflectionCamera;
    engine::Ref<engine::Material> m_SharedMaterial;
    std::vector<std::uint32_t> m_HelperCameras;  // ids of those served in this frame

    // What it didn't find but made, and ends with itself.
    engine::Ref<engine::SceneObject> own_object_;
    engine::Ref<engine::RenderTexture> own_texture_;
};

}  // namespace client
