// `Skeleton`: flat pictures on bones, and the animations that move them. A `SkeletonRenderer` shows
// it. It is read from a `*.skeleton.json`, which can be written by hand:
//
//     {"materials": [{"asset": "feathers"}],
//      "bones": [{"name": "body"},
//                {"name": "wing", "parent": "body", "position": [4, 9], "angle": 30,
//                 "scale": [1, 1]}],
//      "pictures": [{"name": "tip", "bone": "wing", "material": 0, "rectangle": [0, 0, 0.5, 1],
//                    "size": [60, 20], "offset": [30, 0], "color": [1, 1, 1, 1]}],
//      "animations": [{"name": "flap", "tracks": [
//          {"of": "wing", "sets": "angle", "keys": [{"time": 0, "value": 30}, ...]}]}]}
//
// A parent stands before its children; angles are degrees, anticlockwise. Pictures are drawn in
// their order, each with its middle at `offset` from its bone; `rectangle` is x, y, width and
// height in shares of the texture, from its lower left. A track is a `Curve` that takes the place
// of a bone's "x", "y", "angle", "scaleX" or "scaleY", or of a picture's "alpha". An animation
// lasts up to its last key. A name or index that means nothing, or two things, makes the file a
// damaged one.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/animation/curve.h"
#include "engine/content/asset.h"

namespace engine {

class Material;

// What the file says, with places in lists where that has names. A pose is one list of numbers:
// `kBoneNumbers` for each bone, then each picture's alpha.
struct SkeletonData {
    enum BoneNumber { kX, kY, kAngle, kScaleX, kScaleY, kBoneNumbers };
    static constexpr std::size_t kMostPictures = 4096;

    struct Picture {
        std::size_t bone;
        Vector2 low, high;  // its corners in the bone's space
        Rect rectangle;
        Color color;
    };
    struct Run {  // of pictures that follow each other with one material
        std::size_t material, first, end;
    };
    struct Track {
        std::size_t number;  // of the pose
        Curve curve;
    };
    struct Animation {
        std::string name;
        std::vector<Track> tracks;
        float duration = 0;
        bool fades = false;  // it sets an alpha
    };

    std::vector<int> parents;  // of each bone; -1 for none
    std::vector<Picture> pictures;
    std::vector<Run> runs;
    std::vector<float> rest_pose;
    std::vector<Animation> animations;

    std::size_t first_alpha() const { return parents.size() * kBoneNumbers; }
};

class Skeleton : public Asset {
public:
    explicit Skeleton(SkeletonData data);

    const SkeletonData& data() const { return data_; }
    const SkeletonData::Animation* find_animation(std::string_view name) const;
    Material* material(std::size_t index) const;               // null when it is missing
    void set_materials(std::vector<Ref<Material>> materials);  // before anything shows it

    static void describe(Describe<Skeleton>& c);

private:
    const SkeletonData data_;
    std::vector<Ref<Material>> materials_;
};

}  // namespace engine
