// `EntityType`: what a model shows. It picks the folder of its bundles, its layer, and how long its
// assets stay in the cache. Scripts use the names as keys of their tables.
#pragma once

#include <string_view>

namespace client {

enum class EntityType : int {
    Invalid = -1,
    MainRole,
    OtherRole,
    NPC,
    Monster,
    AnimItem,
    Item,
    FX,
    Weapon,
    Mount,
    Pet,
    Wing,
    Sprite,
    Soldier,
    Unknown,
};

// "Invalid" for any number that isn't one of them.
constexpr std::string_view name_of(EntityType type) {
    constexpr std::string_view kNames[] = {
        "MainRole", "OtherRole", "NPC", "Monster", "AnimItem", "Item",    "FX",
        "Weapon",   "Mount",     "Pet", "Wing",    "Sprite",   "Soldier", "Unknown"};
    const bool known = type >= EntityType::MainRole && type <= EntityType::Unknown;
    return known ? kNames[static_cast<int>(type)] : "Invalid";
}

}  // namespace client
