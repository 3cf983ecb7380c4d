/*
 * Gives a component its player and steps the players of enabled components from one shared
 * manager. Init waits until all four references are set, has the manager find or build the
 * resources for the record, and hands them to the new player. The manager keeps raw pointers to
 * its components, so each must unregister when it is dismantled. The resources are held by shared
 * pointer.
 */
#include "model/anim/gpu_skinning_player_component.h"

#include <algorithm>

#include "core/log/vlog.h"
#include "engine/application/time.h"
#include "engine/content/text_asset.h"
#include "engine/graphics/meshes/mesh.h"
#include "engine/object/describe.h"
#include "engine/scene/lasting.h"

namespace client {

GPUSkinningPlayerComponent::GPUSkinningPlayerComponent() = default;
GPUSkinningPlayerComponent::~GPUSkinningPlayerComponent() = default;

void GPUSkinningPlayerComponent::Init(GPUSkinningAnimation* record, engine::Mesh* figure,
                                      engine::Material* material, engine::TextAsset* bytes) {
    // With a player already there, the new references are dropped, so the fields go on naming what
    // it was built from.
    if (player) return;
    anim = record;
    mesh = figure;
    mtrl = material;
    textureRawData = bytes;
    // The refusal was about the earlier references; left set, it would make Init() return at once.
    refused = false;
    Init();
}

void GPUSkinningPlayerComponent::Init() {
    if (player || refused || !has_all()) return;
    manager = &GPUSkinningPlayerComponentManager::instance();
    const auto resources = manager->Register(*this);
    refused = !resources;
    if (refused) return;

    player = std::make_unique<GPUSkinningPlayer>(object(), resources);
    player->RootMotionEnabled = rootMotionEnabled;
    player->LODEnabled = lodEnabled;
    player->CullingMode = cullingMode;
    const std::vector<GPUSkinningClip>& clips = resources->anim->clips;
    if (clips.empty()) return;
    // With 3 clips, 7 becomes 2 and -1 becomes 0. The empty list has to be gone by now, as clamp
    // needs an upper bound that isn't below the lower.
    const int first = std::clamp(defaultPlayingClipIndex, 0, static_cast<int>(clips.size()) - 1);
    player->Play(clips[std::size_t(first)].name);
    player->Update(0);  // it may be drawn before its first step
}

void GPUSkinningPlayerComponent::set_CullingMode(GPUSKinningCullingMode mode) {
    cullingMode = mode;
    if (player) player->CullingMode = mode;
}

// Not `end`: it may have been given its player without ever waking.
void GPUSkinningPlayerComponent::dismantle() {
    Component::dismantle();
    // The manager is only set on the way to Register. After a refusal this finds nothing to erase.
    if (manager) manager->Unregister(*this);
    player.reset();
}

void GPUSkinningPlayerComponent::describe(engine::Describe<GPUSkinningPlayerComponent>& c) {
    using C = GPUSkinningPlayerComponent;
    c.base<Component>()
        .stored<&C::anim>("anim")
        .stored<&C::mesh>("mesh")
        .stored<&C::mtrl>("mtrl")
        .stored<&C::textureRawData>("textureRawData")
        .stored<&C::defaultPlayingClipIndex>("defaultPlayingClipIndex")
        .stored<&C::rootMotionEnabled>("rootMotionEnabled")
        .stored<&C::lodEnabled>("lodEnabled")
        .stored<&C::simpleModel>("simpleModel")
        .stored<&C::cullingMode>("cullingMode")
        .stored<&C::skinQuality>("skinQuality");
}

// ---- The manager ----

GPUSkinningPlayerComponentManager& GPUSkinningPlayerComponentManager::instance() {
    return engine::lasting<GPUSkinningPlayerComponentManager>();
}

GPUSkinningPlayerComponentManager::Resources GPUSkinningPlayerComponentManager::Register(
    GPUSkinningPlayerComponent& component) {
    GPUSkinningAnimation& anim = *component.anim;
    auto shared = std::ranges::find_if(items, [&](const Resources& item) {
        const bool is_same = item->anim.get() == &anim;
        // The same record matches at any age; another one with an equal guid only while the
        // content is as old as the item.
        return is_same ||
               (item->anim && item->anim->guid == anim.guid && item->age == ContentAge::now());
    });
    if (shared == items.end()) {
        // Checked only when resources are built. One that joins later uses those of the first,
        // whatever mesh, material or bytes it names itself.
        const std::string fault = anim.find_fault(*component.textureRawData, *component.mesh);
        if (!fault.empty()) {
            VLog::LogError("GPUSkinningAnimation {0} can't be played: {1}", anim.name(), fault);
            return nullptr;
        }
        shared = items.insert(shared, std::make_shared<GPUSkinningPlayerResources>(
                                          anim, *component.mesh, *component.mtrl,
                                          *component.textureRawData, component.skinQuality));
    }
    (*shared)->players.push_back(&component);
    return *shared;
}

void GPUSkinningPlayerComponentManager::Unregister(const GPUSkinningPlayerComponent& component) {
    for (const Resources& item : items) std::erase(item->players, &component);
    std::erase_if(items, [](const Resources& item) { return item->players.empty(); });
}

void GPUSkinningPlayerComponentManager::update() {
    const float delta = engine::Time::delta();
    // This walks the live vectors, so a step must not register or unregister a component.
    for (const Resources& item : items) {
        for (const GPUSkinningPlayerComponent* component : item->players) {
            if (component->enabled() && component->Player()) component->Player()->Update(delta);
        }
    }
}

void GPUSkinningPlayerComponentManager::dismantle() {
    Component::dismantle();
    // The list is emptied first. Players may still hold the resources, which then no longer point
    // at components.
    for (const Resources& item : std::exchange(items, {})) item->players.clear();
}

void GPUSkinningPlayerComponentManager::describe(
    engine::Describe<GPUSkinningPlayerComponentManager>& c) {
    c.base<Component>();
}

}  // namespace client
