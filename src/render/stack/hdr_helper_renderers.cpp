// The two lists of renderers that the main camera's stack draws.
#include <algorithm>

#include "engine/graphics/meshes/renderer.h"
#include "engine/reset.h"
#include "render/stack/hdr_helper.h"

namespace client {
namespace {

using engine::Renderer;

bool bCanRenderHud = false;
bool MainCameraOpenHDR = false;  // there has been a stack on the main camera
// The first list lasts for one recording and is then emptied; the second keeps its renderers until
// they are removed, cleared or gone.
std::vector<engine::Ref<Renderer>> SceneHudRenderList, NeedCorrectRenderList;
std::vector<const HDRHelper*> enabled_stacks;

const engine::Reset reset{bCanRenderHud, MainCameraOpenHDR, SceneHudRenderList,
                          NeedCorrectRenderList, enabled_stacks};

}  // namespace

void HDRHelper::set_OpenRenderHud(bool on) {
    // `exchange` gives the old value, so setting the same value again leaves the shared flag
    // alone.
    if (std::exchange(openRenderHud, on) != on) bCanRenderHud = on;
}

void HDRHelper::begin_taking_renderers() {
    enabled_stacks.push_back(this);
    if (openRenderHud) bCanRenderHud = true;
}

void HDRHelper::stop_taking_renderers() {
    // Has to happen while `this` is still valid, since AddSceneHudRender reads through these raw
    // pointers.
    std::erase(enabled_stacks, this);
    if (openRenderHud) bCanRenderHud = false;
    if (bIsMainCamera) SceneHudRenderList.clear();
}

// Takes a renderer for the next recording, so a caller adds it again for each frame. Duplicates
// aren't looked for: a renderer added twice is drawn twice. Without an enabled stack on an active
// main camera it is refused, as the list would grow with nothing to empty it.
bool HDRHelper::AddSceneHudRender(Renderer* renderer) {
    const auto will_draw = [](const HDRHelper* stack) {
        return stack->bIsMainCamera && stack->mCamera && stack->mCamera->active();
    };
    if (!renderer || !bCanRenderHud || std::ranges::none_of(enabled_stacks, will_draw))
        return false;
    SceneHudRenderList.emplace_back(renderer);
    return true;
}

void HDRHelper::record_hud_renderers() {
    if (SceneHudRenderList.empty()) return;
    // Or a material without a texture would show the uber pass's source.
    mCMB->set(engine::property::kMainTex, engine::RenderTarget());
    for (const Ref<Renderer>& renderer : SceneHudRenderList) {
        engine::Material* const material = renderer ? renderer->shared_material() : nullptr;
        if (material) mCMB->draw_renderer(renderer.get(), material);
    }
    SceneHudRenderList.clear();
}

void HDRHelper::allow_need_correct_renderers() { MainCameraOpenHDR = true; }

bool HDRHelper::AddNeedCorrectRenderList(Renderer* renderer) {
    if (!renderer || !MainCameraOpenHDR) return false;
    // Keeps a renderer from being drawn twice in a frame, as this list stays from one frame to the
    // next.
    if (std::ranges::count(NeedCorrectRenderList, renderer, &Ref<Renderer>::get)) return false;
    NeedCorrectRenderList.emplace_back(renderer);
    return true;
}

bool HDRHelper::RemoveNeedCorrectRenderList(Renderer* renderer) {
    return renderer && std::erase(NeedCorrectRenderList, Ref<Renderer>(renderer)) > 0;
}

void HDRHelper::ClearNeedCorrectRenderList() { NeedCorrectRenderList.clear(); }

void HDRHelper::record_need_correct_renderers() {
    // Empty references go first, so the loop below can use each one without a test. Inactive
    // renderers stay listed and are drawn again once they are active.
    std::erase_if(NeedCorrectRenderList, [](const Ref<Renderer>& renderer) { return !renderer; });
    for (const Ref<Renderer>& renderer : NeedCorrectRenderList) {
        if (!renderer->active()) continue;
        // Each material is drawn with its own slot number. Of three materials with the second one
        // null, slots 0 and 2 are drawn.
        for (int k = 0; k < int(renderer->shared_materials().size()); ++k) {
            engine::Material* const material = renderer->shared_material(k);
            if (material) mCMB->draw_renderer(renderer.get(), material, k);
        }
    }
}

}  // namespace client
