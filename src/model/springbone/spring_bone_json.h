// The descriptions of `spring_bone_info.h` as authors' tools exchange them in JSON, for
// `read_record` and `write_record`. The client itself gets its descriptions from scripts.
#pragma once

#include <string>
#include <vector>

namespace engine {
// Declaring the template is enough here, as the structs only take a reference to it; the source
// file includes the full definition.
template <typename T>
class Describe;
}

namespace client {

struct AniCurveJsonData {
    double time = 0, value = 0, in_tangent = 0, out_tangent = 0;

    static void describe(engine::Describe<AniCurveJsonData>& c);
};

struct CollisionJsonData {
    int type = 0, direction = 0;
    std::string transform_name;
    double radius = 0, head_radius_scale = 0, tail_radius_scale = 0, height = 0;
    // Vectors are lists of numbers and start out empty, so their length has to be checked before
    // an element is read.
    std::vector<double> center, euler_angles;

    static void describe(engine::Describe<CollisionJsonData>& c);
};

struct BoneJsonData {
    std::string transforms;  // the root bone
    double damp = 0, elasticity = 0, stiffness = 0, inert = 0, radius = 0, end_length = 0;
    // An empty list cannot tell an unset curve from one without keys, but `add_chain` treats these
    // two alike anyway.
    std::vector<AniCurveJsonData> damp_curve, elasticity_curve, stiffness_curve, inert_curve,
        radius_curve;
    std::vector<double> end_offset, gravity, force;
    std::vector<CollisionJsonData> collisions;
    std::vector<std::string> exclusions;

    static void describe(engine::Describe<BoneJsonData>& c);
};

struct SpBoneControllerJsonData {
    std::string ctrl_name;
    int use_triangle_collision = 0, loop = 0;
    std::vector<BoneJsonData> bone_json_datas;

    static void describe(engine::Describe<SpBoneControllerJsonData>& c);
};

// Wraps the controllers in a record, so that the outermost JSON value is an object with one named
// list.
struct SpBoneControllerJsonDataList {
    std::vector<SpBoneControllerJsonData> bone_json_list;

    static void describe(engine::Describe<SpBoneControllerJsonDataList>& c);
};

}  // namespace client
