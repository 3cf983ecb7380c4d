/*
 * Finds assets by name in one bundle, which is opened at the first request and kept in `bundle`
 * for later ones. While the file doesn't exist, each call looks for it again.
 */
#include "engine/content/resources.h"

#include "engine/application/application.h"
#include "engine/content/bundle.h"
#include "engine/object/describe.h"
#include "engine/reset.h"

namespace engine {
namespace {

Ref<Bundle> bundle;
const Reset reset{bundle};

}  // namespace

Object* Resources::load(std::string_view name, const ClassInfo* type) {
    if (!bundle) {
        const std::filesystem::path file = Application::folders.packaged + "/resources.kessab";
        if (std::error_code error; std::filesystem::exists(file, error))
            bundle = Bundle::open(file);
    }
    if (!bundle) return nullptr;
    const auto take = [type](std::string_view asset) {
        return type ? bundle->load(asset, *type) : bundle->load(asset);
    };
    Object* const found = take(name);
    // The full name has precedence, then what follows its last slash: "gui/lamp" is tried as
    // "lamp". Without a slash, `npos` + 1 is 0 and the same name is tried again.
    return found ? found : take(name.substr(name.rfind('/') + 1));
}

void Resources::describe(Describe<Resources>& c) {
    c.function<[](std::string_view name, std::optional<const ClassInfo*> type) {
        return load(name, type.value_or(nullptr));
    }>("Load", "name, type");
}

}  // namespace engine
