/*
 * Sorts groups of grass into a near and a far band and records their draws in one command buffer
 * that the cameras run. The manager keeps the settings; `InitData` builds a `Lawn` from them,
 * which owns the buffer and takes it off the cameras when it dies. The culling group reports
 * changes by group index, `move` files the group under its new state, and then either one draw is
 * appended or `isChangeBuffer` makes `update` record afresh. `bRenderAll` puts a recording in its
 * place that ignores the bands.
 */
#include "scene/grass/grass_gpu_manager.h"

#include <algorithm>

#include "engine/application/device.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/cameras/culling_group.h"
#include "engine/graphics/shading/shader_globals.h"
#include "engine/object/describe.h"
#include "scene/grass/render_instance_data.h"
#include "ui/toolkit/bridge/res_common.h"

namespace client {
namespace {

using engine::Camera;
using engine::CullingGroup;
using engine::Ref;

constexpr auto kWhen = engine::CameraEvent::kAfterOpaque;

// Keeps the order of the groups, because the index in a culling change is used as the index of the
// group.
std::vector<CullingGroup::Sphere> spheres_of(const GrassData& data) {
    std::vector<CullingGroup::Sphere> spheres;
    spheres.reserve(data.mGrassGroupList.size());
    for (const GrassGroup& group : data.mGrassGroupList) {
        spheres.push_back({group.position, group.boundRadius});
    }
    return spheres;
}

}  // namespace

// The grass of one `InitData`: the groups' states, and the buffer that shows them.
class GrassGPUManager::Lawn {
public:
    Lawn(const GrassGPUManager& manager, std::vector<RenderInstanceData> kinds, GrassData& data)
        : culling(manager.MainCamera.get(), spheres_of(data),
                  {manager.mNormalGrassDistance, manager.mDetailGrassDistance},
                  [this](const auto& change) { OnCullingGroupStateChanged(change); }),
          manager_(manager),
          kinds_(std::move(kinds)),
          data_(&data),
          camera_(manager.MainCamera),
          states_(data.mGrassGroupList.size(), CullingState::Hide) {
        culling.reference = manager.measured_from();
        // If the manager is already on, its `enable` has gone by without a lawn, so the buffer is
        // hung here. Otherwise the next `enable` does it.
        if (manager.active()) hang();
    }

    ~Lawn() { take_down(); }

    // Both cameras share one buffer object, so recording it anew needs no new hanging.
    void hang() {
        for (const auto& camera : {camera_, story_camera_}) {
            if (camera) camera->add_commands(kWhen, mbuffer);
        }
    }
    void take_down() {
        for (const auto& camera : {camera_, story_camera_}) {
            if (camera) camera->remove_commands(kWhen, mbuffer);
        }
    }

    void update() {
        if (!camera_) return;
        publish_role();
        // Compares the level of the last recording with the present one and remembers the present
        // one in the same step.
        const bool has_new_level = std::exchange(level_, manager_.showLevel) != manager_.showLevel;
        isChangeBuffer |= has_new_level;
        if (manager_.bRenderAll) {
            const Ref<Camera>& story = manager_.mStoryCamera;
            // The main camera doesn't count as a cut: `show_to` stores null for it, so it would
            // differ from `story_camera_` in each frame and cause a recording each time.
            const bool is_cut = story && story != story_camera_ && story != camera_;
            // The exchange stands first so that `shows_all_` is set whichever of the three reasons
            // applies.
            if (!std::exchange(shows_all_, true) || is_cut || has_new_level) show_all();
            return;
        }
        // Takes the buffer off the story camera. `show_all` left `isChangeBuffer` set, so the next
        // line brings the bands back in the same frame.
        if (std::exchange(shows_all_, false)) show_to(nullptr);
        if (std::exchange(isChangeBuffer, false)) UpdateRenderGrass();
    }

    CullingGroup culling;

private:
    // Besides the main camera, which has it anyway.
    void show_to(Camera* story) {
        // Must come before `story_camera_` changes, or the buffer would stay on the old story
        // camera.
        take_down();
        story_camera_ = story == camera_.get() ? nullptr : story;
        hang();
    }

    void publish_role() {
        if (!manager_.mRoleTrans) return;
        const engine::Vector3 place = manager_.mRoleTrans->position();
        // The old place is empty at first, so a new lawn publishes the role's place once even if
        // the role stands still.
        if (std::exchange(mLastRolePos, place) == place) return;
        static const engine::Property RolePositionId = "_RolePosition";
        engine::shader_globals().set(RolePositionId, engine::Vector4(place, 0));
    }

    // ---- Bands ----

    void OnCullingGroupStateChanged(const CullingGroup::Change& change) {
        // The band is cast straight to the state, so the enum must keep its order: with distances
        // 15 and 30, a group at 10 is band 0, `Normal`, at 20 band 1, `Detail`, and at 40 band 2,
        // `Hide`. An unseen group in band 0 is left alone, so turning the camera away from near
        // grass and back costs no recording.
        if (change.visible) {
            move(change.index, CullingState(change.band));
        } else if (change.band != 0) {
            move(change.index, CullingState::Hide);
        }
    }

    void move(std::size_t group, CullingState to) {
        // A group is in the list of its state and in no other. Leaving early when nothing changes
        // keeps it from being listed twice.
        const CullingState from = std::exchange(states_[group], to);
        if (from == to) return;
        if (from != CullingState::Hide) std::erase(shown(from), group);
        if (to != CullingState::Hide) shown(to).push_back(group);

        // One more can be appended; all else waits for the next recording.
        isChangeBuffer |= from != CullingState::Hide || manager_.bRenderAll;
        // From `Hide` to `Detail` adds one draw at once. From `Normal` to `Detail` has to wait, as
        // the old draw can't be taken out of the buffer singly. If a recording is due anyway, it
        // will include this group.
        if (!isChangeBuffer) RenderGrass(group, to);
    }

    // Not for `Hide`, which has no list and would get the far one; `move` checks that first.
    std::vector<std::size_t>& shown(CullingState state) {
        return state == CullingState::Normal ? mNormalGrassGroupList : mDetailGrassGroupList;
    }

    // ---- Recording ----

    void UpdateRenderGrass() {
        mbuffer->clear();
        for (const CullingState state : {CullingState::Normal, CullingState::Detail}) {
            for (const std::size_t group : shown(state)) RenderGrass(group, state);
        }
    }

    void show_all() {
        // Goes by the story camera as it is now, which may be null; then the main camera alone has
        // the buffer.
        show_to(manager_.mStoryCamera.get());
        mbuffer->clear();
        isChangeBuffer = true;  // for when this ends
        // The buffer is already cleared here, so without instancing this mode shows no grass.
        if (!manager_.supportInstancing) return;
        // Runs over all groups and leaves `states_` alone, so the bands are still right when the
        // mode ends.
        for (std::size_t i = 0; i < states_.size(); ++i) RenderGrass(i, CullingState::Normal);
    }

    void RenderGrass(std::size_t index, CullingState state) {
        if (!data_) return;
        const GrassGroup& group = data_->mGrassGroupList[index];
        // The cast turns a negative index into a huge one, so this one test refuses both ends.
        if (std::size_t(group.assetIndex) >= kinds_.size()) return;
        engine::Mesh* const mesh = kinds_[std::size_t(group.assetIndex)].mesh.get();
        engine::Material* const material = kinds_[std::size_t(group.assetIndex)].material.get();
        if (!mesh || !material || !material->shader()) return;

        // The level is a factor from 0 to 512 / 128 = 4: `low` gives 128 blades, `mid` 256 and
        // `High` 512. A stored level of 9 is held to 4.
        const int showCount =
            std::clamp(int(manager_.showLevel), 0, MAX_INSTANCING_COUNT / LEVEL_BASE_COUNT) *
            LEVEL_BASE_COUNT;
        if (!manager_.supportInstancing) {
            for (const engine::Matrix4x4& blade : group.blades(showCount)) {
                mbuffer->draw_mesh(mesh, blade, material, 0, 0);
            }
            return;
        }
        // At `High`, a group of 300 blades draws all 300 near the role and 512 / 2 = 256 farther
        // out.
        const bool detail = state == CullingState::Detail;
        // Has to run before the pass indices are read below, as they belong to the shader that was
        // looked up last.
        getShaderPassIndex(*material->shader());
        mbuffer->draw_instances(mesh, group.blades(detail ? showCount / 2 : showCount), material, 0,
                                detail ? detailpassIndex : normalpassIndex);
    }

    void getShaderPassIndex(engine::Shader& shader) {
        // Groups of the same shader in a row share one lookup of the passes.
        if (currentShader.get() == &shader) return;
        currentShader = &shader;
        normalpassIndex = shader.find_pass("Normal");
        detailpassIndex = shader.find_pass("Detail");
    }

    // The manager owns the lawn and so outlives it. Settings are read through this when needed, so
    // a new `showLevel` or `bRenderAll` works without a call.
    const GrassGPUManager& manager_;
    std::vector<RenderInstanceData> kinds_;
    Ref<GrassData> data_;
    Ref<Camera> camera_, story_camera_;  // where the buffer hangs
    std::shared_ptr<engine::CommandBuffer> mbuffer =
        std::make_shared<engine::CommandBuffer>("Grass");

    ShowLevel level_ = manager_.showLevel;  // as it was recorded
    std::vector<CullingState> states_;
    std::vector<std::size_t> mNormalGrassGroupList, mDetailGrassGroupList;
    // Starts set, so that the first `update` records whatever has been listed by then.
    bool isChangeBuffer = true;
    bool shows_all_ = false;
    std::optional<engine::Vector3> mLastRolePos;

    Ref<engine::Shader> currentShader;
    int normalpassIndex = 0, detailpassIndex = 0;
};

// Both are defined here because the `unique_ptr` needs the whole of `Lawn` to destroy it.
GrassGPUManager::GrassGPUManager() = default;
GrassGPUManager::~GrassGPUManager() = default;

void GrassGPUManager::InitGrass(const std::string& sceneName, Camera* camera,
                                engine::Transform* role) {
    // Camera and role are set before loading starts, since `InitData` reads them however soon it
    // is called.
    MainCamera = camera;
    mRoleTrans = role;
    if (const auto& load = ResCommon::instance().loadGrassRes) load(sceneName, this);
}

void GrassGPUManager::InitData(engine::Transform* root, GrassData* grassData) {
    if (!root || !grassData) return;
    supportInstancing = engine::Device::current().graphics.instancing;
    std::vector<RenderInstanceData> kinds;
    for (const engine::Transform* child : root->children()) {
        // Each child gets an entry, even one without a mesh or material, because a group's
        // `assetIndex` counts the children in order.
        const RenderInstanceData& kind = kinds.emplace_back(&child->object());
        // Making the entry has just switched instancing on for the material; this takes it back
        // where the device has none.
        if (kind.material && !supportInstancing) kind.material->set_instancing(false);
    }
    mGrassData = grassData;
    // The new lawn is built before the old one goes. Each has its own buffer, so the old one takes
    // down only its own.
    lawn_ = std::make_unique<Lawn>(*this, std::move(kinds), *grassData);
    root->object().set_active(false);
}

void GrassGPUManager::SetStoryCamera(Camera* camera) {
    if (camera) mStoryCamera = camera;
}

void GrassGPUManager::SetCullingDistance(float normalDistance, float detailDistance) {
    // A running lawn gets the distances directly; before that, they wait in the fields that its
    // constructor reads.
    if (lawn_) {
        lawn_->culling.distances = {normalDistance, detailDistance};
    } else {
        mNormalGrassDistance = normalDistance;
        mDetailGrassDistance = detailDistance;
    }
}

void GrassGPUManager::SetCullGroupBindIsMainCamera(bool isbind) {
    from_camera_ = isbind;
    if (lawn_) lawn_->culling.reference = measured_from();
}

engine::Transform* GrassGPUManager::measured_from() const {
    // Without a main camera it falls back on the role, which may be null too.
    return from_camera_ && MainCamera ? &MainCamera->transform() : mRoleTrans.get();
}

void GrassGPUManager::update() {
    if (lawn_) lawn_->update();
}

void GrassGPUManager::enable() {
    if (lawn_) lawn_->hang();
}
void GrassGPUManager::disable() {
    // The recording and the bands are kept, so `enable` just hangs the buffer again.
    if (lawn_) lawn_->take_down();
}
void GrassGPUManager::end() { lawn_.reset(); }

void GrassGPUManager::describe(engine::Describe<GrassGPUManager>& c) {
    using T = GrassGPUManager;
    // `supportInstancing` can be reached by scripts but isn't stored, as `InitData` asks the
    // device for it.
    c.base<Component>()
        .stored<&T::MainCamera>("MainCamera")
        .stored<&T::bRenderAll>("bRenderAll")
        .stored<&T::mNormalGrassDistance>("mNormalGrassDistance")
        .stored<&T::mDetailGrassDistance>("mDetailGrassDistance")
        .stored<&T::mRoleTrans>("mRoleTrans")
        .stored<&T::mGrassData>("mGrassData")
        .stored<&T::showLevel>("showLevel")
        .property<&T::MainCamera>("MainCamera")
        .property<&T::bRenderAll>("bRenderAll")
        .property<&T::mNormalGrassDistance>("mNormalGrassDistance")
        .property<&T::mDetailGrassDistance>("mDetailGrassDistance")
        .property<&T::mRoleTrans>("mRoleTrans")
        .property<&T::mGrassData>("mGrassData")
        .property<&T::showLevel>("showLevel")
        .property<&T::supportInstancing>("supportInstancing")
        .enumeration<ShowLevel>(
            "ShowLevel",
            {{"low", ShowLevel::low}, {"mid", ShowLevel::mid}, {"High", ShowLevel::High}})
        .function<&T::InitGrass>("InitGrass", "sceneName, camera, role")
        .function<&T::SetStoryCamera>("SetStoryCamera", "camera")
        .function<&T::SetCullGroupBindIsMainCamera>("SetCullGroupBindIsMainCamera", "isbind")
        .function<&T::SetCullingDistance>("SetCullingDistance", "normalDistance, detailDistance");
}

}  // namespace client
