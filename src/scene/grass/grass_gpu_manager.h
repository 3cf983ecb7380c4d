// `GrassGPUManager`: draws a map's grass, a group of blades with each draw.
//
//     local grass = Engine.SceneObject.New("grass"):AddComponent(GrassGPUManager)
//     grass:InitGrass("island", Engine.Camera.main, hero:GetTransform())   -- once the map is there
//
// Groups that the camera sees are drawn in their shader's pass "Normal" near the role, in the pass
// "Detail" with half the blades farther out, and not at all beyond. A group that comes into sight
// shows at once; other changes take a frame. Near grass that leaves the view stays as it is until
// it is seen again, or no longer near. Shaders get the role's place as "_RolePosition".
//
// All draws are in one command buffer, which the camera runs after the opaque things. It is
// recorded anew only when a group changes its band or hides, and hangs there while the manager is
// on.
#pragma once

#include <memory>
#include <string>

#include "engine/scene/component.h"
#include "scene/grass/grass_data.h"

namespace engine {
class Camera;
}

namespace client {

class GrassGPUManager : public engine::Component {
public:
    static constexpr int LEVEL_BASE_COUNT = 128;      // blades of a group, for each level
    static constexpr int MAX_INSTANCING_COUNT = 512;  // and at most
    enum class CullingState : int { Normal, Detail, Hide };
    enum class ShowLevel : int { low = 1, mid = 2, High = 4 };

    GrassGPUManager();
    ~GrassGPUManager() override;

    // These four are read by `InitData`; the role also in every frame.
    engine::Ref<engine::Camera> MainCamera;
    engine::Ref<engine::Transform> mRoleTrans;
    float mNormalGrassDistance = 15, mDetailGrassDistance = 30;

    engine::Ref<GrassData> mGrassData;  // a template's is what the map's manager is given
    ShowLevel showLevel = ShowLevel::High;

    // As the device says. Without it each blade is a draw in the first pass, in both bands.
    bool supportInstancing = false;

    // For cutscenes: all groups in full, also for the story camera. It needs instancing.
    bool bRenderAll = false;
    void SetStoryCamera(engine::Camera* camera);  // anew with each cut; null is ignored

    // Has the map's grass loaded, which ends in `InitData`.
    void InitGrass(const std::string& sceneName, engine::Camera* camera, engine::Transform* role);

    // The root's children are the kinds of grass; it is switched off. Replaces the grass before.
    void InitData(engine::Transform* root, GrassData* grassData);

    void SetCullingDistance(float normalDistance, float detailDistance);
    // Measures from there, not from the role as it is now. Also holds for grass that is to come.
    void SetCullGroupBindIsMainCamera(bool isbind);

    void enable() override;
    void update() override;
    void disable() override;
    void end() override;
    static void describe(engine::Describe<GrassGPUManager>& c);

private:
    class Lawn;

    engine::Transform* measured_from() const;

    engine::Ref<engine::Camera> mStoryCamera;
    bool from_camera_ = false;
    std::unique_ptr<Lawn> lawn_;  // from `InitData` on
};

}  // namespace client
