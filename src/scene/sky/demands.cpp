/*
 * Turns checks repeated in every frame into one log line per fault, by remembering which fields
 * are wrong now.
 */
#include "scene/sky/demands.h"

#include <algorithm>

#include "core/log/vlog.h"
#include "engine/object/class_info.h"

namespace client {

bool Demands::all_set(const engine::Component& owner, std::initializer_list<Reference> references) {
    bool all = true;
    // `&=` doesn't stop at the first failure, so one call reports each missing field.
    for (const auto& [field, set] : references) all &= holds(owner, set, field, "is missing");
    return all;
}

bool Demands::holds(const engine::Component& owner, bool right, std::string_view field,
                    std::string_view complaint) {
    if (right) {
        std::erase(wrong_, field);
    } else if (std::ranges::find(wrong_, field) == wrong_.end()) {
        // Keeps a view and not the text, so the characters of `field` must outlive this object.
        wrong_.push_back(field);
        VLog::LogError("{0} of {1}: {2} {3}", owner.class_info().name(), owner.name(), field,
                       complaint);
    }
    return right;
}

}  // namespace client
