/*
 * Answers requests for UI resources directly, without a resource manager, and reads the table of
 * icon settings. Lookups end in `GetResource`, which finds nothing, except for shaders, which the
 * engine looks up by name. Callbacks run before the call returns, so callers never wait. The
 * settings are parsed at the first call of `iconData`, and the list of atlas names is built from
 * them.
 */
#include "ui/toolkit/bridge/ui_loader.h"

#include <nlohmann/json.hpp>

#include "core/log/vlog.h"
#include "core/singleton.h"
#include "engine/content/resources.h"
#include "engine/content/text_asset.h"
#include "engine/graphics/shading/shader.h"
#include "engine/json_text.h"

namespace client {
namespace {

using Json = nlohmann::ordered_json;

// Callers pass null for an absent entry, and `value` would throw on null, so that case returns the
// defaults first. Absent fields fall back likewise; an `mType` of 1 becomes `eResource_Texture`.
UILoader::LResourceData read_resource(const Json& in) {
    if (in.is_null()) return {};
    return {in.value("mPath", ""), in.value("mSize", 0),
            static_cast<UILoader::LResourceType>(in.value("mType", 0))};
}

UILoader::LUIIconData read_settings(const Json& in) {
    UILoader::LUIIconData settings;
    // `at` throws when the table is absent, and `iconData` catches that. The ordered JSON type
    // keeps the file's order.
    for (const auto& [name, entry] : in.at("mIconDatas").items()) {
        UILoader::LUIResourceData data;
        data.mName = entry.value("mName", "");
        data.mPanelData = read_resource(entry.value("mPanelData", Json()));
        // An absent list comes back as null, over which the loop makes no pass.
        for (const Json& other : entry.value("mDependence", Json())) {
            data.mDependence.push_back(read_resource(other));
        }
        for (const Json& other : entry.value("mDependencePrefabs", Json())) {
            data.mDependencePrefabs.push_back(read_resource(other));
        }
        settings.mIconDatas.emplace_back(name, std::move(data));
    }
    return settings;
}

}  // namespace

// Searches in order, so the first of two equal names wins. An empty name finds nothing, even if an
// entry has one.
const UILoader::LUIResourceData* UILoader::LUIIconData::GetData(std::string_view name) const {
    for (const auto& [key, data] : mIconDatas) {
        if (key == name && !name.empty()) return &data;
    }
    return nullptr;
}

UILoader& UILoader::instance() { return Singleton<UILoader>::Instance(); }

UIAtlas* UILoader::GetResource_Ex(std::string_view name, const voidDelegate& fun) {
    // With a callback the result is null whatever the name; the callback is the only answer.
    if (!fun) return GetAtlas(name);
    fun();
    return nullptr;
}

UIFont* UILoader::GetFont_Ex(std::string_view name, const voidDelegate& fun) {
    UIFont* const font = GetFont(name);
    if (fun) fun();
    return font;
}

Shader* UILoader::FindShader(std::string_view name) { return Shader::find(name); }

// An empty symbol returns without calling `fun`; otherwise `fun` runs last, after the outputs are
// set. `atlas` keeps its old value when none is found.
void UILoader::GetSprite(std::string_view symbol, UIAtlas*& atlas,
                         std::vector<std::string>& sprites, const voidDelegate& fun) {
    if (symbol.empty()) return;
    std::vector<std::string> atlases;
    while (!symbol.empty()) {
        const std::string_view item = symbol.substr(0, symbol.find('|'));
        // Drops the item and its '|'. For "a:x|b:y" the first pass removes 4 characters; the last
        // item has no '|', so the minimum limits the cut to the 3 that are left.
        symbol.remove_prefix(std::min(item.size() + 1, symbol.size()));
        const std::size_t colon = item.find(':');
        if (colon == item.npos) continue;
        atlases.emplace_back(item.substr(0, colon));
        sprites.emplace_back(item.substr(colon + 1));
    }
    if (const auto found = GetResources<UIAtlas>(atlases); !found.empty()) atlas = found.front();
    if (fun) fun();
}

const UILoader::LUIIconData& UILoader::iconData() {
    if (mIconData) return *mIconData;
    // Filled before reading, so a missing or damaged resource leaves an empty table and isn't read
    // again at the next call.
    mIconData.emplace();
    if (const auto* text = engine::Resources::load<engine::TextAsset>("UIAtlasSetting")) {
        try {
            mIconData = read_settings(engine::parse_json<Json>(text->text()));
        } catch (const Json::exception& error) {
            VLog::LogError("UIAtlasSetting can't be read: {0}", error.what());
        }
    }
    return *mIconData;
}

// The list isn't cleared first, so a second call would add the same names again.
void UILoader::CollectAtlasNames() {
    for (const auto& [name, data] : iconData().mIconDatas) {
        if (data.mPanelData.mType == LResourceType::eResource_Texture) mAtlasList.push_back(name);
    }
}

}  // namespace client
