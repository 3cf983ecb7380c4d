#include "ui/toolkit/bridge/ui_loader.h"

#include <nlohmann/json.hpp>

#include "core/log/vlog.h"
#include "core/singleton.h"
#include "engine/content/text_asset.h"
#include "engine/graphics/shading/shader.h"
#include "engine/json_text.h"

namespace client {
const UILoader::LUIResourceData* UILoader::LUIIconData::GetData(std::string_view name) const {
    for (const auto& [key, data] : mIconDatas) {
        if (key == name && !name.empty()) return &data;
    }
    return nullptr;
}

UILoader& UILoader::instance() { return Singleton<UILoader>::Instance(); }

UIAtlas* UILoader::GetResource_Ex(std::string_view name, const voidDelegate& fun) {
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

void UILoader::GetSprite(std::string_view symbol, UIAtlas*& atlas,
                         std::vector<std::string>& sprites, const voidDelegate& fun) {
    if (symbol.empty()) return;
    std::vector<std::string> atlases;
    while (!symbol.empty()) {
        const std::string_view item = symbol.substr(0, symbol.find('|'));
        symbol.remove_prefix(std::min(item.size() + 1, symbol.size()));
        const std::size_t colon = item.find(':');
        if (colon == item.npos) continue;
        atlases.emplace_back(item.substr(0, colon));
        sprites.emplace_back(item.substr(colon + 1));
    }
    if (const auto found = GetResources<UIAtlas>(atlases); !found.empty()) atlas = found.front();
    if (fun) fun();
}

}  // namespace client
