// Reads damaged records of baked figures, and plays those that are taken. The texture has 48
// pixels.

#include <cstdlib>
#include <nlohmann/json.hpp>

#include "core/log/vlog.h"
#include "engine/content/text_asset.h"
#include "engine/graphics/meshes/renderer.h"
#include "engine/json_text.h"
#include "engine/scene/scene_object.h"
#include "model/anim/gpu_skinning_player_component.h"

using namespace client;
using namespace engine;

namespace {

constexpr int kPixels = 48;

struct NoReferences : References {
    void write(Json&, const AnyRef&) const override {}
    AnyRef read(const Json&, const ClassInfo&) const override { return nullptr; }
};

// The object is marked for destruction as soon as it is made, yet stays in use until
// Objects::end_frame() at the end of the run. So an exception halfway leaves nothing to clean up.
template <typename T, typename... Args>
T* for_now(Args&&... args) {
    T* const made = make<T>(std::forward<Args>(args)...);
    destroy(made);
    return made;
}

void play(GPUSkinningAnimation& record) {
    auto* const baked = for_now<SceneObject>()->add_component<GPUSkinningPlayerComponent>();
    baked->rootMotionEnabled = true;
    baked->Init(&record, for_now<Mesh>(), for_now<Material>(),
                for_now<TextAsset>(std::vector<std::uint8_t>(kPixels * 8)));
    GPUSkinningPlayer* const player = baked->Player();
    if (!player) return;
    for (const GPUSkinningClip& clip : record.clips) {
        player->CrossFade(clip.name, 1);
        // The zero step comes after the huge one to check where that left the player.
        for (const float seconds : {0.3f, -0.5f, 1e20f, 0.0f}) {
            player->Update(seconds);
            player->ResetMaterialPropertBlock();
            const auto at = player->GetPropertyBlock().get<Vector4>(
                "_GPUSkinning_FrameIndex_PixelSegmentation");
            // One past the frame's last pixel. With 3 pixels to a frame, frame 15 of a clip that
            // begins at pixel 0 ends at 48 and fits; beginning at pixel 1 it ends at 49.
            const float end = at.y + (at.x + 1) * float(record.pixels_per_frame());
            // Asked as a negated whole, so that a NaN aborts too.
            if (!(at.x >= 0 && at.y >= 0 && end <= kPixels)) std::abort();
        }
    }
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* bytes, std::size_t size) {
    VLog::m_record_level = 0;
    // These two exceptions are the accepted ways to refuse a record; another one would escape and
    // end the run.
    try {
        auto* const record = for_now<GPUSkinningAnimation>();
        read_record(parse_json<Json>(std::span(bytes, size)), record, record->class_info(),
                    NoReferences());
        play(*record);
    } catch (const ContentError&) {
    } catch (const Json::exception&) {
    }
    Objects::end_frame();
    return 0;
}
