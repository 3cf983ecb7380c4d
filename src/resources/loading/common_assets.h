// `CommonAssets<T>`: textures, cube maps and materials that the whole client shares by name. Each
// is loaded once and stays until the game is updated.
//
//     if (auto* known = CommonAssets<engine::Material>::get(name)) return known;
//
// Main thread.
#pragma once

#include <string>
#include <unordered_map>

#include "core/content_age.h"
#include "engine/object/ref.h"

namespace client {

template <typename T>
class CommonAssets {
public:
    static T* get(const std::string& name) {
        if (age_.has_passed()) by_name_.clear();
        const auto found = by_name_.find(name);
        return found == by_name_.end() ? nullptr : found->second.get();
    }

    // The first one of a name stays.
    static void add(const std::string& name, T* asset) {
        if (asset && !get(name)) by_name_[name] = asset;
    }

private:
    static inline std::unordered_map<std::string, engine::Ref<T>> by_name_;
    static inline ContentAge age_;
};

}  // namespace client
