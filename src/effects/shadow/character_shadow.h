// `CharacterShadow`: shadows that fall straight down, thrown by a projector.
//
//     local shadow = CharacterShadow.CreateProjectShadow()
//     shadow.ShadowCullingMask = players          -- the layers that cast,
//     shadow.ProjectIgnoreLayer = players         -- and those that don't receive
//     shadow:SetTarget(hero, Vector3.zero, 0)
//
// In its first frame it makes a child with a camera, which draws the casters from above, and a
// projector, which darkens what lies below with that picture. While it has a target, the child
// stays at the main camera's position, and reaches as far as that one's orthographic size.
// Switching it off forgets the target.
#pragma once

#include "engine/reset.h"
#include "engine/scene/component.h"
#include "model/model_ref.h"
#include "render/pooled_texture.h"

namespace engine {
class Camera;
class Material;
class Projector;
}  // namespace engine

namespace client {

class CharacterShadow : public engine::Component {
public:
    CharacterShadow();
    ~CharacterShadow() override;

    // The one on a lasting object, which is made on first use.
    static CharacterShadow* CreateProjectShadow();
    static void SetLayerRecursive(engine::Transform* root, int layer, int whereLayer);

    void SetActive(bool active);
    void SetTarget(ModelData* model, engine::Vector3 offset, float forward);
    engine::Vector3 m_targetOffset{5, -10, -2};  // these two are only kept
    float m_targetForward = 0;

    // The first two mean nothing. The grey of the shadow counts until the first frame, and the
    // picture's width when it is next switched on. The offset shifts the picture, by shares of it.
    void SetArg(float orthoSize, float castDis, float lightness, int texSize, float offsetX,
                float offsetY);

    // Masks of layers; they read -1 until the first frame.
    int ShadowCullingMask() const;
    void set_ShadowCullingMask(int mask);
    int ProjectIgnoreLayer() const;
    void set_ProjectIgnoreLayer(int mask);

    void start() override;
    void late_update() override;
    void disable() override;
    void end() override;
    static void describe(engine::Describe<CharacterShadow>& c);

private:
    engine::Material& ProjectorMaterial();
    void show_offset();
    void show_falloff();
    void take_texture();

    static inline engine::Ref<engine::SceneObject> ProjectorShadowObject;
    static const engine::Reset reset_;

    float m_lightness = 0.5f;
    int m_textureSize = 512;
    engine::Vector2 m_UVOffset{-0.01f, 0.005f};
    std::uint32_t m_cameraCullingLayer = 0, m_projectIgnoreLayers = 0;
    ModelRef m_targetModel;

    engine::Ref<engine::SceneObject> m_child;
    engine::Ref<engine::Camera> camera_;
    engine::Ref<engine::Projector> m_projectCom;
    engine::Ref<engine::Material> m_ProjectorMaterial;
    PooledTexture m_shadowmap;
};

}  // namespace client
