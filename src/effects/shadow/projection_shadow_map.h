// `ProjectionShadowMap`: the shadows that characters cast on the scene around the main role.
//
//     ProjectionShadowMap.EnableShadow(true)
//     local shadows = ProjectionShadowMap.instance
//     shadows.mainRoleTrans = hero:GetTransform()
//     shadows.MainCameraTrans = camera.transform       -- nothing happens without it
//     shadows.sceneLightDirection = Vector3(1, -1, 0.5)
//     shadows:AddSceneObject(hero:GetInstanceObj())
//
// Its camera stands back from the main role along the light, and sees the more the farther the main
// camera is. Shaders get its picture as "_ShadowMapTex", and the way into it as
// "_shadowMapProjectionMatrix" (`shadow/scene_shadow.inc` of the sample reads them).
//
// The casters' draws are recorded only when one enters or leaves the camera's square, is hidden or
// shown, takes something on or off, or is removed, and when the square's size jumps. Other changes
// show from the next recording on. While it is switched off, the map is black and casters can't be
// added or removed.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/math.h"
#include "engine/reset.h"
#include "engine/scene/component.h"

namespace engine {
class Camera;
class CommandBuffer;
class Material;
class Renderer;
class Texture2D;
}  // namespace engine

namespace client {

class ProjectionShadowMap : public engine::Component {
public:
    using Names = std::vector<std::string>;

    ProjectionShadowMap();
    ~ProjectionShadowMap() override;

    static ProjectionShadowMap* instance();  // made on first use, and switched on
    static void EnableShadow(bool on);
    static bool GetEnableShadow() { return enableShadow; }
    void OpenSceneShadow(bool open);  // only its camera: the last map stays

    // ---- The map: the whole part of the level, times 1024. Below 1 it stays as it is ----
    engine::Ref<engine::RenderTexture> renderTexture;
    float mapLevel() const { return m_mapLevel; }
    void set_mapLevel(float level);
    void ChangeShadowMapQuality(float level);  // doesn't keep the level
    static int GetNearSize(float s);           // the power of two that holds s * 1024

    // ---- The light and the square ----
    engine::Ref<engine::Transform> mainRoleTrans;
    engine::Ref<engine::Transform> m_mainCameraTrans;
    int CameraSize = -1;  // above 0: half the square's side, whatever the distance
    float aoi = 1;        // how far beyond the square a caster gets before it has left

    // Only the heading counts, and `shadowLength` gives the slope, unless `SceneShadowWithLight`.
    engine::Vector3 sceneLightDirection() const { return m_sceneLightDirection; }
    void set_sceneLightDirection(engine::Vector3 direction);
    void UpdateSceneLightDirection();  // takes the scene's main light, if it has one
    static inline bool SceneShadowWithLight = false;
    float shadowLength() const { return m_shadowLength; }  // for each unit of height
    void set_shadowLength(float length);
    float shadowHeight() const { return m_shadowHeight; }  // how far back the camera stands
    void set_shadowHeight(float height);

    // ---- The casters: the skinned renderers on and below an object ----

    // With names, only the materials cast whose name is part of one of them.
    void AddSceneObject(engine::SceneObject* object, std::optional<Names> renderMats = {});
    // The materials of the children at these paths no longer cast.
    void SetShadowObjHide(engine::SceneObject* object, const Names& hide);
    void RemoveSceneObjectFromShadow(engine::SceneObject* object);

    std::vector<engine::Ref<engine::SceneObject>> objList;  // the scripts' own
    // The recorded draws and `objList`, as a change of maps does. The casters stay, and those that
    // are still there are recorded anew.
    void Clear();

    engine::Material* ShadowMaterial();

    void enable() override;
    void disable() override;
    void update() override;
    void end() override;
    static void describe(engine::Describe<ProjectionShadowMap>& c);

private:
    struct CullingObjectInfo {
        struct Part {
            engine::Ref<engine::Renderer> renderer;
            std::size_t materials;  // more or fewer, when something is put on or taken off
            bool casts = false;     // it is on, and the caster inside
        };

        engine::Ref<engine::SceneObject> object;
        Names renderMats, notShowMats;
        std::vector<Part> parts = {};
        bool isIn = false;

        // Both tell whether something else casts now.
        bool look_for_parts();
        bool enter_or_leave(bool is_in);
        bool casts(const engine::Material& material) const;
    };

    CullingObjectInfo* find(const engine::SceneObject* object);
    void follow_main_role();
    void resize_square();
    void look_for_parts();
    bool check_casters();
    void record_casters();

    static inline engine::Ref<ProjectionShadowMap> s_instance;
    static inline bool enableShadow = false;
    static const engine::Reset reset_;

    engine::Ref<engine::Camera> m_shadowMapCamera;
    std::shared_ptr<engine::CommandBuffer> m_commandBuffer;
    engine::Ref<engine::Material> m_ShadowMaterial;
    engine::Ref<engine::Texture2D> m_blackTex;

    engine::Vector3 m_sceneLightDirection{1, -0.5f, 1};
    float m_shadowHeight = 10, m_shadowLength = 0.66f, m_mapLevel = 1;
    float m_farPlane = 15;  // of every camera that it makes: the height counts also while it is off

    engine::Plane leftPlane{{0, 0, 0}}, topPlane{{0, 0, 0}};  // through the square's middle
    float cameraSize = 0;                                     // that the camera eases toward
    float lastCheckCameraSize = 0;
    bool forceChange = false;
    std::vector<CullingObjectInfo> obj2Render;
    std::size_t looked_at_ = 0;  // the one whose parts were looked for last: one in each frame
};

}  // namespace client
