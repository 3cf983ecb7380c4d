/*
 * Ties each field of the JSON records to the name under which it is stored. The records nest: a
 * list holds controllers, a controller its chains, and a chain its curve keys and colliders. Each
 * level describes only its own fields, so a new field needs a line in the `describe` of its own
 * struct.
 */
#include "model/springbone/spring_bone_json.h"

#include "engine/object/describe.h"

namespace client {

void AniCurveJsonData::describe(engine::Describe<AniCurveJsonData>& c) {
    c.stored<&AniCurveJsonData::time>("time")
        .stored<&AniCurveJsonData::value>("value")
        .stored<&AniCurveJsonData::in_tangent>("in_tangent")
        .stored<&AniCurveJsonData::out_tangent>("out_tangent");
}

// The type and direction are stored as plain numbers, so the order of the enumerators behind them
// has to stay as it is for existing data to keep its meaning.
void CollisionJsonData::describe(engine::Describe<CollisionJsonData>& c) {
    c.stored<&CollisionJsonData::type>("type")
        .stored<&CollisionJsonData::transform_name>("transform_name")
        .stored<&CollisionJsonData::radius>("radius")
        .stored<&CollisionJsonData::head_radius_scale>("head_radius_scale")
        .stored<&CollisionJsonData::tail_radius_scale>("tail_radius_scale")
        .stored<&CollisionJsonData::height>("height")
        .stored<&CollisionJsonData::center>("center")
        .stored<&CollisionJsonData::euler_angles>("euler_angles")
        .stored<&CollisionJsonData::direction>("direction");
}

// The names in quotes are the format: a member can be renamed freely, but a changed string no
// longer matches data written before. The five curves are lists of `AniCurveJsonData`, one entry
// for each key.
void BoneJsonData::describe(engine::Describe<BoneJsonData>& c) {
    c.stored<&BoneJsonData::transforms>("transforms")
        .stored<&BoneJsonData::damp>("damp")
        .stored<&BoneJsonData::elasticity>("elasticity")
        .stored<&BoneJsonData::stiffness>("stiffness")
        .stored<&BoneJsonData::inert>("inert")
        .stored<&BoneJsonData::radius>("radius")
        .stored<&BoneJsonData::end_length>("end_length")
        .stored<&BoneJsonData::damp_curve>("damp_curve")
        .stored<&BoneJsonData::elasticity_curve>("elasticity_curve")
        .stored<&BoneJsonData::stiffness_curve>("stiffness_curve")
        .stored<&BoneJsonData::inert_curve>("inert_curve")
        .stored<&BoneJsonData::radius_curve>("radius_curve")
        .stored<&BoneJsonData::end_offset>("end_offset")
        .stored<&BoneJsonData::gravity>("gravity")
        .stored<&BoneJsonData::force>("force")
        .stored<&BoneJsonData::collisions>("collisions")
        .stored<&BoneJsonData::exclusions>("exclusions");
}

void SpBoneControllerJsonData::describe(engine::Describe<SpBoneControllerJsonData>& c) {
    c.stored<&SpBoneControllerJsonData::ctrl_name>("ctrl_name")
        .stored<&SpBoneControllerJsonData::use_triangle_collision>("use_triangle_collision")
        .stored<&SpBoneControllerJsonData::loop>("loop")
        .stored<&SpBoneControllerJsonData::bone_json_datas>("bone_json_datas");
}

void SpBoneControllerJsonDataList::describe(engine::Describe<SpBoneControllerJsonDataList>& c) {
    c.stored<&SpBoneControllerJsonDataList::bone_json_list>("bone_json_list");
}

}  // namespace client
