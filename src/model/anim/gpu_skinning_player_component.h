// `GPUSkinningPlayerComponent`: makes its object a baked figure. It names the record, the mesh, the
// material and the texture's bytes, and from its start on has a `GPUSkinningPlayer` that plays the
// default clip. Where these four don't fit each other it logs an error, and has none.
//
// `GPUSkinningPlayerComponentManager` steps the players of all enabled components once a frame.
// Those whose records have one `guid` share their resources, which end with the last of them. After
// an update of the running game, new ones share among themselves.
#pragma once

#include "model/anim/gpu_skinning_player.h"

namespace client {

class GPUSkinningPlayerComponentManager;

class GPUSkinningPlayerComponent : public engine::Component {
public:
    GPUSkinningPlayerComponent();
    ~GPUSkinningPlayerComponent() override;

    engine::Ref<GPUSkinningAnimation> anim;
    engine::Ref<engine::Mesh> mesh;
    engine::Ref<engine::Material> mtrl;  // its shader's name ends in the number of bones a vertex
    engine::Ref<engine::TextAsset> textureRawData;
    int defaultPlayingClipIndex = 0;
    bool rootMotionEnabled = false;
    bool lodEnabled = true;
    bool simpleModel = true;  // only kept
    int skinQuality = 1;      // 1, 2 or 4; the first of those who share decides

    // Neither does anything once there is a player.
    void Init();
    void Init(GPUSkinningAnimation* anim, engine::Mesh* mesh, engine::Material* mtrl,
              engine::TextAsset* textureRawData);

    GPUSkinningPlayer* Player() const { return player.get(); }
    bool IsVailid() const { return player && has_all(); }
    void SetSkinQuality(int quality) { skinQuality = quality; }

    GPUSKinningCullingMode CullingMode() const { return cullingMode; }
    void set_CullingMode(GPUSKinningCullingMode mode);  // also the player's

    void start() override { Init(); }

    static void describe(engine::Describe<GPUSkinningPlayerComponent>& c);

protected:
    void dismantle() override;

private:
    bool has_all() const { return anim && mesh && mtrl && textureRawData; }

    GPUSKinningCullingMode cullingMode = GPUSKinningCullingMode::AlwaysAnimate;
    std::unique_ptr<GPUSkinningPlayer> player;
    engine::Ref<GPUSkinningPlayerComponentManager> manager;
    bool refused = false;  // which was logged
};

class GPUSkinningPlayerComponentManager : public engine::Component {
public:
    using Resources = std::shared_ptr<GPUSkinningPlayerResources>;

    // On an object of its own, which stays across scenes.
    static GPUSkinningPlayerComponentManager& instance();

    // None, with an error, when what the component names doesn't fit together.
    Resources Register(GPUSkinningPlayerComponent& component);
    void Unregister(const GPUSkinningPlayerComponent& component);

    void update() override;

    static void describe(engine::Describe<GPUSkinningPlayerComponentManager>& c);

protected:
    void dismantle() override;

private:
    std::vector<Resources> items;
};

}  // namespace client
