/*
 * Keeps the record of a map's grass and hands out the matrices to draw. `blades` gives a view of a
 * group's first matrices without copying them, so the group must outlive the view and keep its
 * matrices unchanged meanwhile. The `describe` functions tie the fields to their stored names.
 */
#include "scene/grass/grass_data.h"

#include <algorithm>

#include "engine/object/describe.h"

namespace client {

void GrassAsset::describe(engine::Describe<GrassAsset>& c) {
    c.stored<&GrassAsset::index>("index")
        .stored<&GrassAsset::prefabPath>("prefabPath")
        .stored<&GrassAsset::fbxBundle>("fbxBundle")
        .stored<&GrassAsset::matBundle>("matBundle")
        .stored<&GrassAsset::texBundle>("texBundle");
}

GrassGroup::GrassGroup(int number, int blades)
    : index(number),
      count(blades),
      matrixArray(std::size_t(std::max(blades, 0)), engine::Matrix4x4(0)) {}

std::span<const engine::Matrix4x4> GrassGroup::blades(int most) const {
    // Three limits hold: the caller's, `count` and the matrices there are. With `count` 300 and
    // 200 matrices, `most` 128 gives 128 and `most` 512 gives 200; a negative number gives none.
    const auto wanted = std::size_t(std::max(std::min(count, most), 0));
    return std::span(matrixArray).first(std::min(wanted, matrixArray.size()));
}

void GrassGroup::describe(engine::Describe<GrassGroup>& c) {
    c.stored<&GrassGroup::assetIndex>("assetIndex")
        .stored<&GrassGroup::position>("position")
        .stored<&GrassGroup::boundRadius>("boundRadius")
        .stored<&GrassGroup::index>("index")
        .stored<&GrassGroup::count>("count")
        .stored<&GrassGroup::matrixArray>("matrixArray");
}

void GrassData::describe(engine::Describe<GrassData>& c) {
    c.base<Asset>()
        .stored<&GrassData::mGrassAssetList>("mGrassAssetList")
        .stored<&GrassData::mGrassGroupList>("mGrassGroupList");
}

}  // namespace client
