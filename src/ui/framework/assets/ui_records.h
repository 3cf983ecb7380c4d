// The kinds of UI resources, and the small records that describe them.
#pragma once

#include <compare>
#include <limits>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace client {

enum class ResourceType {
    Type_Atlas,
    Type_Icon,          // a bundle of icons
    Type_Texture,       // one icon, decoded
    Type_Frame,         // the atlas of a frame animation
    Type_DynamicAtlas,  // a bundle of pictures for the dynamic atlas
};

struct ResourceKey {
    ResourceType type;
    std::string name;

    auto operator<=>(const ResourceKey&) const = default;
};

// Who holds a resource, and when it may go.
struct RemoveResInfo {
    static constexpr double kNever = std::numeric_limits<float>::max();

    int count = 0;         // of the objects that hold it
    double time = kNever;  // real time
};

struct ResourceData {
    std::string mPath;
    int mSize = 0;

    static ResourceData Create(std::string path, int size) { return {std::move(path), size}; }
};

struct DependsData {
    std::string name;
    ResourceType type = ResourceType::Type_Atlas;
};

// Where a panel or an icon is, and what it needs.
struct UIResourceData {
    using Table = std::map<std::string, UIResourceData, std::less<>>;

    std::string Path;
    std::vector<DependsData> Dependence;

    static const UIResourceData* find(const Table& table, std::string_view name) {
        const auto found = table.find(name);
        return found == table.end() ? nullptr : &found->second;
    }
};

struct UIPanelData {
    UIResourceData::Table PanelInfos;

    const UIResourceData* GetData(std::string_view name) const {
        return UIResourceData::find(PanelInfos, name);
    }
    void Clear() { PanelInfos.clear(); }
};

struct UIIconData {
    UIResourceData::Table mIconDatas;

    bool Contains(std::string_view name) const { return mIconDatas.contains(name); }
    const UIResourceData* GetData(std::string_view name) const {
        return name.empty() ? nullptr : UIResourceData::find(mIconDatas, name);
    }
    void Clear() { mIconDatas.clear(); }
};

}  // namespace client
