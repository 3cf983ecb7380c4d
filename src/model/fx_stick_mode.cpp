/*
 * Opens the stick settings to scripts: the three fields, the methods that fill, copy and clear
 * them, and the modes by name. A script makes an empty one and then sets its fields singly or
 * together through `Set`. A new one starts in mode `Spawn`, whereas `Reset` leaves it in
 * `Unknown`, so the two states differ.
 */
#include "model/fx_stick_mode.h"

#include "engine/object/describe.h"

namespace client {

void FxStickMode::describe(engine::Describe<FxStickMode>& c) {
    using enum TStickMode;
    // Scripts look the modes up by these strings, so a changed spelling breaks them. A mode that
    // is added to the enum needs a pair here before scripts can name it.
    c.constructor<>()
        .property<&FxStickMode::Mode>("Mode")
        .property<&FxStickMode::BoneName>("BoneName")
        .property<&FxStickMode::Offset>("Offset")
        .function<&FxStickMode::Set>("Set", "mode, bone, offset")
        .function<&FxStickMode::Clone>("Clone", "copy")
        .function<&FxStickMode::Reset>("Reset")
        .enumeration<TStickMode>("TStickMode",
                                 {{"Spawn", Spawn},
                                  {"UserBone", UserBone},
                                  {"UserBoneNoRotation", UserBoneNoRotation},
                                  {"UserBoneFixedZeroRotation", UserBoneFixedZeroRotation},
                                  {"Follow", Follow},
                                  {"FollowNoRotation", FollowNoRotation},
                                  {"PartFollow", PartFollow},
                                  {"BoxColiderTop", BoxColiderTop},
                                  {"SpawnNoPerspective", SpawnNoPerspective},
                                  {"FollowNoRotationNoPerspective", FollowNoRotationNoPerspective},
                                  {"UserBoneNoFixedLocalScale", UserBoneNoFixedLocalScale},
                                  {"FollowFixedLocalScale", FollowFixedLocalScale},
                                  {"SpawnNoRotation", SpawnNoRotation},
                                  {"FollowFixedRotaion", FollowFixedRotaion},
                                  {"Unknown", Unknown}});
}

}  // namespace client
