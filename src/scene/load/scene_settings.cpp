// What a switch raises so that it is over sooner.

#include <algorithm>

#include "core/settings/common_const.h"
#include "engine/content/loading.h"
#include "render/quality/hard_ware_quality.h"
#include "scene/load/scene_load_manager.h"

namespace client {
namespace {

using engine::Loading;

constexpr int kRaisedTimeSlice = 33;
constexpr int kRaisedBufferSize = 16;
constexpr int kRaisedLoaderLimit = 20;

int oldAsyncUploadTimeSlice = 4, oldAsyncUploadBufferSize = 8;  // the least seen
const engine::Reset reset{oldAsyncUploadTimeSlice, oldAsyncUploadBufferSize};

}  // namespace

void SceneLoadManager::raise_loading_settings() {
    // Both are read before the lines below overwrite them. Taking the minimum keeps a second
    // raise, with no restore in between, from noting raised values as the old ones: the slice
    // stays at min(4, 33) = 4.
    oldAsyncUploadTimeSlice = std::min(oldAsyncUploadTimeSlice, Loading::time_slice);
    oldAsyncUploadBufferSize = std::min(oldAsyncUploadBufferSize, Loading::buffer_size);
    Loading::priority = Loading::Priority::kHigh;
    Loading::time_slice = kRaisedTimeSlice;
    // Low-quality devices get the longer time slice too, but keep the buffer size they have.
    if (!HardWareQuality::IsPlayerQualityLow()) Loading::buffer_size = kRaisedBufferSize;
}

void SceneLoadManager::restore_loading_settings() {
    Loading::priority = Loading::Priority::kNormal;
    Loading::time_slice = oldAsyncUploadTimeSlice;
    Loading::buffer_size = oldAsyncUploadBufferSize;
}

// Swaps in the raised limits and holds the former ones while the object lives. Nested ones must
// end in reverse order: the inner one finds 20 and puts 20 back, the outer one restores the first
// values.
SceneLoadManager::ManyLoaders::ManyLoaders()
    : at_once(std::exchange(CommonConst::MaxConcurrentWWWCnt, kRaisedLoaderLimit)),
      per_frame(std::exchange(CommonConst::MaxOneFrameCompleteWWWCount, kRaisedLoaderLimit)) {}

SceneLoadManager::ManyLoaders::~ManyLoaders() {
    CommonConst::MaxConcurrentWWWCnt = at_once;
    CommonConst::MaxOneFrameCompleteWWWCount = per_frame;
}

}  // namespace client
