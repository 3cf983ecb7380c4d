// The walk map: a grid over the present map, whose cells say what the ground is there
// (`scene_config.h` has the bits).
//
//     if MapInstance.Instance:IsMask(Vector2(x, z), 1) then --[[ blocked ]] end
//
// A change of maps loads it, in place of the one before. Without one, and outside of it, every
// answer is false.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "core/singleton.h"
#include "engine/content/asset.h"

namespace client {

struct WalkCells {
    int width = 0, height = 0;
    std::vector<std::uint8_t> data;  // row by row

    std::uint8_t at(int i, int j) const {
        if (i < 0 || j < 0 || i >= width || j >= height) return 0;
        const std::size_t place = std::size_t(i) + std::size_t(j) * std::size_t(width);
        return place < data.size() ? data[place] : 0;
    }
};

class MapConfig : public engine::Asset, public WalkCells {
public:
    static void describe(engine::Describe<MapConfig>& c);
};

// A grey picture: a pixel is a cell's byte, and row 0 is at the bottom.
struct WalkMapKind {
    using Type = MapConfig;
    static constexpr std::string_view suffix = ".walk.png";
    static WalkCells read(std::span<const std::uint8_t> file);
    static MapConfig* make(WalkCells& cells);
};

class TerrainLoader : public Singleton<TerrainLoader> {
public:
    static const MapConfig* map();
    bool IsMask(int i, int j, std::uint8_t mask) const;

    // From "map/Data/<id>Data.kessab". What fails leaves the present one.
    static void LoadSceneObstacleConfig(const std::string& sceneConfigID);
    static void forget();  // also one that is still on its way
};

class MapInstance : public Singleton<MapInstance> {
public:
    bool IsMask(engine::Vector2 pos, std::uint8_t mask) const;  // cut off toward zero

    static void describe(engine::Describe<MapInstance>& c);
};

}  // namespace client
