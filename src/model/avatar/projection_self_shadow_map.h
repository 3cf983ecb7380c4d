// `ProjectionSelfShadowMap`: lets the models of a preview shade themselves and each other.
//
//     shadow = ProjectionSelfShadowMap.NewSelfShadowMapObj()
//     shadow.mainRoleTrans = hero:GetTransform()
//     shadow:AddMaterials(hero:GetCopyMaterials())
//     shadow:SetForward(Vector3(0.3, -0.4, -0.8))
//     shadow:Enable()
//
// A camera below it looks along the light and draws how near things are. The receiving materials
// get that map, the way into it and the keyword "V_UI_SHADOW_ON" (`model/self_shadow.inc` of the
// sample reads them). They are written only in the two frames after a change, or after the followed
// transform has moved. `MyAvatar::SetOpenSelfShadow` does all of the above.
#pragma once

#include <vector>

#include "engine/math.h"
#include "engine/scene/component.h"

namespace engine {
class Camera;
class Material;
}  // namespace engine

namespace client {

class ProjectionSelfShadowMap : public engine::Component {
public:
    using Materials = std::vector<engine::Ref<engine::Material>>;

    ProjectionSelfShadowMap();
    ~ProjectionSelfShadowMap() override;

    // On an object of its own, which is kept across scenes.
    static ProjectionSelfShadowMap* NewSelfShadowMapObj();

    engine::Ref<engine::RenderTexture> renderTexture;
    engine::Ref<engine::Transform> mainRoleTrans;  // nothing happens without one
    engine::Vector3 sceneLightDirection{0.331f, -0.423f, -0.844f};
    engine::Ref<engine::Transform> m_cacheTramsform;  // the light's frame: its own transform
    float shadowHeight = 2.5f;                        // how far back the light stands
    engine::Vector3 offset{0, 0.8f, 0};               // from the followed point to the middle

    void Enable();
    void Disable();

    int mapLevel() const { return m_mapLevel; }  // the map's side in pixels
    void set_mapLevel(int size);
    void ChangeShadowMapQuality(int size);

    void SetForward(engine::Vector3 direction);
    void SetCameraOrthographicSize(float size);  // 0.01 or less: as large as the casters need
    void SetCameraCullingMask(int mask);         // the layers that cast
    void SetShadowColor(engine::Color color);
    void SetForceUpdate() { m_forceUpdate = true; }

    // The casters that the camera is fitted to.
    void AddSceneObject(engine::SceneObject* object);
    void RemoveSceneObject(engine::SceneObject* object);

    // The receivers. One that was added twice must be removed twice. Only removing switches its
    // keywords back: `Clear` and `Disable` don't.
    void AddMaterials(const Materials& materials);
    void RemoveMaterials(const Materials& materials);
    void RemoveMaterial(engine::Material* material);

    void Clear();  // forgets casters and receivers

    void update() override;
    void end() override { Disable(); }
    static void describe(engine::Describe<ProjectionSelfShadowMap>& c);

private:
    engine::Camera& camera();  // made when it is missing
    engine::Transform& light_frame();
    void frame_fixed();
    void fit_to_casters();
    void UpdateMatrix(bool fullRefresh);

    engine::Ref<engine::Camera> m_shadowMapCamera;
    float m_orthographicSize = 0.9f;
    int m_mapLevel = 1024;
    engine::Color m_shadowColor{0.1f, 0.1f, 0.1f, 1};
    bool m_forceUpdate = false;
    bool m_updateTwoFrame = false;  // the last update is to be repeated
    std::vector<engine::Ref<engine::SceneObject>> objList;
    Materials matsList;

    // What was followed last, and its count of changes then.
    engine::Ref<engine::Transform> followed_;
    std::uint32_t followed_changes_ = 0;
};

}  // namespace client
