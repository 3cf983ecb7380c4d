// `AvatarManager`: makes and ends the previews (`my_avatar.h`), and gives each one of ten places
// far below the world, where their cameras see neither the scene nor each other.
//
//     local preview = AvatarManager.GetInstance():CreateAvatar(hero, 400, 600, 1.3, false)
//     AvatarManager.GetInstance():DestroyAvatar(preview)
//
// An eleventh preview is logged as a leak, and shares a place. Main thread.
#pragma once

#include <array>
#include <memory>
#include <vector>

#include "core/singleton.h"
#include "engine/math.h"

namespace client {

class ModelData;
class MyAvatar;

class AvatarManager : public Singleton<AvatarManager> {
public:
    AvatarManager();
    ~AvatarManager();

    // Null for a model that hasn't got its object. `orsize` is half the height seen, or for a 3D
    // camera its field of view.
    std::shared_ptr<MyAvatar> CreateAvatar(ModelData* entity, int width, int height, float orsize,
                                           bool use3DCamera);

    // These leave alone a preview that isn't listed.
    void DestroyAvatar(MyAvatar* avatar);
    void RemoveFromList(const MyAvatar* avatar);  // frees its place, and doesn't destroy it

    void Clear();  // destroys them all

    // The next free place, searching on from the last one given.
    engine::Vector3 GetCreatePos();

    static void describe(engine::Describe<AvatarManager>& c);

private:
    static constexpr std::size_t kSlots = 10;

    std::shared_ptr<MyAvatar> take_out(const MyAvatar* avatar);

    std::vector<std::shared_ptr<MyAvatar>> mAvatarList;
    std::array<bool, kSlots> mPositionPool{};  // which are taken
    std::size_t curIndex = 0;
    const engine::Vector3 firstPos, deltaPos;
};

}  // namespace client
