/*
 * Lists the living previews and hands out ten slots, which become positions in a row. GetCreatePos
 * leaves the slot it found in curIndex, and CreateAvatar then writes it into the preview and marks
 * it taken. Every removal goes through take_out, which frees the slot.
 */
#include "model/avatar/avatar_manager.h"

#include <algorithm>

#include "core/log/vlog.h"
#include "core/settings/common_const.h"
#include "engine/object/describe.h"
#include "model/avatar/my_avatar.h"
#include "model/model_data.h"
#include "render/quality/hard_ware_quality.h"

namespace client {

AvatarManager::AvatarManager()
    : firstPos(CommonConst::AvatarStartXPos, CommonConst::AvatarStartYPos, 0),
      deltaPos(CommonConst::AvatarDeltaPos, 0, 0) {}

AvatarManager::~AvatarManager() = default;

engine::Vector3 AvatarManager::GetCreatePos() {
    std::size_t tried = 0;
    // Begins at curIndex itself: with 0 and 1 taken and curIndex at 1, it stops at 2. With all ten
    // taken it comes round to where it began.
    for (; tried < kSlots && mPositionPool[curIndex]; ++tried) curIndex = (curIndex + 1) % kSlots;
    if (tried == kSlots) VLog::LogError("avatar count > 10,please check avatar leak!!!");
    return firstPos + deltaPos * float(curIndex);
}

std::shared_ptr<MyAvatar> AvatarManager::CreateAvatar(ModelData* entity, int width, int height,
                                                      float orsize, bool use3DCamera) {
    // Wherever the engine draws into textures, it has those of 32 bits.
    if (!HardWareQuality::supportRenderTexture) {
        VLog::LogWarning(
            "AvatarManager : RenderTextures is not supported on this platform! Not support Create "
            "Avatar.");
        return nullptr;
    }
    if (!entity || !entity->GetInstanceObj()) return nullptr;

    const auto avatar =
        std::make_shared<MyAvatar>(*entity, GetCreatePos(), width, height, orsize, use3DCamera);
    // Still the slot that GetCreatePos chose above; another search in between would make it wrong.
    avatar->positionIndex = curIndex;
    mPositionPool[curIndex] = true;
    return mAvatarList.emplace_back(avatar);
}

std::shared_ptr<MyAvatar> AvatarManager::take_out(const MyAvatar* avatar) {
    const auto found =
        std::ranges::find_if(mAvatarList, [&](const auto& each) { return each.get() == avatar; });
    if (found == mAvatarList.end()) return nullptr;
    // Moved out before the erase, so that the preview outlives its entry.
    std::shared_ptr<MyAvatar> taken = std::move(*found);
    mAvatarList.erase(found);
    mPositionPool[taken->positionIndex] = false;
    return taken;
}

void AvatarManager::DestroyAvatar(MyAvatar* avatar) {
    // False, because take_out has already unlisted it.
    if (const auto taken = take_out(avatar)) taken->Destroy(false);
}

void AvatarManager::RemoveFromList(const MyAvatar* avatar) { take_out(avatar); }

void AvatarManager::Clear() {
    // Goes through a copy, since each call erases from the list.
    for (const auto& avatar : std::vector(mAvatarList)) DestroyAvatar(avatar.get());
}

void AvatarManager::describe(engine::Describe<AvatarManager>& c) {
    c.base<Singleton<AvatarManager>>()
        .constructor<>()
        .function<&AvatarManager::Clear>("Clear")
        .function<&AvatarManager::CreateAvatar>("CreateAvatar",
                                                "entity, width, height, orsize, use3DCamera")
        .function<&AvatarManager::DestroyAvatar>("DestroyAvatar", "avatar");
}

}  // namespace client
