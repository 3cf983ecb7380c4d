// `FxStickMode`: how and where something sticks to a model. Effects go by all of it; a model or an
// object that is bound to a bone goes by the bone's name and the offset.
#pragma once

#include <string>

#include "engine/math.h"

namespace engine {
template <typename T>
class Describe;
}

namespace client {

struct FxStickMode {
    enum class TStickMode : int {
        Spawn,
        UserBone,
        UserBoneNoRotation,
        UserBoneFixedZeroRotation,
        Follow,
        FollowNoRotation,
        PartFollow,
        BoxColiderTop,
        SpawnNoPerspective,
        FollowNoRotationNoPerspective,
        UserBoneNoFixedLocalScale,
        FollowFixedLocalScale,
        SpawnNoRotation,
        FollowFixedRotaion,
        Unknown,
    };

    TStickMode Mode = TStickMode::Spawn;
    std::string BoneName;
    engine::Vector3 Offset{0};

    void Set(TStickMode m, const std::string& b, engine::Vector3 v) { *this = {m, b, v}; }
    void Clone(const FxStickMode& copy) { *this = copy; }
    void Reset() { Set(TStickMode::Unknown, "", engine::Vector3(0)); }

    static void describe(engine::Describe<FxStickMode>& c);
};

}  // namespace client
