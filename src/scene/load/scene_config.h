// `SceneConfig`: what the bits of a walk map's cell say; and the constants and records of the
// editor's scene file, which the client neither reads nor writes.
#pragma once

#include <cstdint>
#include <string>

namespace client {

struct SceneConfig {
    static constexpr std::uint8_t ZONE_TYPE_NONE = 0;
    static constexpr std::uint8_t ZONE_TYPE_BLOCK = 1;
    static constexpr std::uint8_t ZONE_TYPE_WAY = 2;
    static constexpr std::uint8_t ZONE_TYPE_SAFE = 4;
    static constexpr std::uint8_t ZONE_TYPE_SHADOW = 8;
    static constexpr std::uint8_t ZONE_TYPE_OBSTRUCTION = 16;
    static constexpr std::uint8_t ZONE_TYPE_FLY = 32;
    static constexpr std::uint8_t ZONE_TYPE_JUMP = 64;
    static constexpr std::uint8_t ZONE_TYPE_SWIM = 128;

    static constexpr std::int32_t WINCLIENT_SCENE_FILE = 0x534d4150;  // "PAMS"
    static constexpr std::int32_t SCENE_FILE_VERSION = 11;
    std::int32_t MINIMAP_RES_LIFE_TIME = 60000;

    enum SceneObjectType : int {
        OBJECT_TYPE_NONE = -1,
        OBJECT_TYPE_MONSTER,
        OBJECT_TYPE_NPC,
        OBJECT_TYPE_COLLECT,
        OBJECT_TYPE_TRANS,
    };
    enum ShieldLevel : int { SHIELD_LEVEL_BEGIN = 1, SHIELD_LEVEL_MAX = 10 };

    struct TileBase {
        std::string tile_name;
        std::int32_t type = 0;
    };
    struct ObjectInfoBase {
        std::uint32_t id = 0;
        std::int32_t type = 0, pos_x = 0, pos_y = 0, width = 0, height = 0;
    };
};

}  // namespace client
