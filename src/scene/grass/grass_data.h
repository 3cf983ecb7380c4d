// `GrassData`: where the grass of a map grows. It is a record of the map's grass bundle:
//
//     {"class": "GrassData", "mGrassGroupList": [
//         {"assetIndex": 0, "position": [4, 0, 4], "boundRadius": 3, "count": 1,
//          "matrixArray": [[[1, 0, 0, 0], [0, 1, 0, 0], [0, 0, 1, 0], [4, 0, 4, 1]]]}]}
//
// Matrices are listed by columns. Lower levels and far groups draw only the first blades of a
// group, so these should lie all over it.
#pragma once

#include <string>
#include <vector>

#include "engine/content/asset.h"

namespace client {

// Where an author's kind of grass came from. Drawing doesn't read it.
struct GrassAsset {
    int index = 0;
    std::string prefabPath, fbxBundle, matBundle, texBundle;

    static void describe(engine::Describe<GrassAsset>& c);
};

// Blades of one kind that show and hide together.
struct GrassGroup {
    GrassGroup() = default;
    GrassGroup(int number, int blades);  // with matrices of zeros

    int assetIndex = 0;           // the child of the grass template that it draws
    engine::Vector3 position{0};  // of the sphere around it, in the world
    float boundRadius = 0;
    int index = 0;
    int count = 0;
    std::vector<engine::Matrix4x4> matrixArray;

    // The first so many, as far as it has them.
    std::span<const engine::Matrix4x4> blades(int most) const;

    static void describe(engine::Describe<GrassGroup>& c);
};

class GrassData : public engine::Asset {
public:
    std::vector<GrassAsset> mGrassAssetList;
    std::vector<GrassGroup> mGrassGroupList;

    static void describe(engine::Describe<GrassData>& c);
};

}  // namespace client
