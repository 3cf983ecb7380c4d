/*
 * Keeps the list of living assets, which each one enters as it is constructed and leaves as it is
 * destroyed, and gives assets their shared `name` property and the search for references in
 * described fields.
 */
#include "engine/content/asset.h"

#include "engine/object/describe.h"

namespace engine {
namespace {

std::vector<Asset*>& assets() {
    // Never deleted, so that assets that end during static destruction still find it.
    static auto* const all = new std::vector<Asset*>;
    return *all;
}

}  // namespace

Asset::Asset() : place_(assets().size()) { assets().push_back(this); }

Asset::~Asset() {
    // The last asset moves into the gap, so leaving takes constant time but changes the order.
    Asset* last = assets().back();
    assets()[place_] = last;
    last->place_ = place_;
    assets().pop_back();
}

void Asset::each_ref(const RefVisitor& visitor) { each_record_ref(this, class_info(), visitor); }

std::span<Asset* const> Asset::all() { return assets(); }

void Asset::describe(Describe<Asset>& c) {
    c.property<[](const Asset& asset) { return asset.name(); },
               [](Asset& asset, std::string_view name) { asset.set_name(name); }>("name");
}

}  // namespace engine
