// Opens the newest copy of a bundle, wherever it is.
//
//     ResLoadInfo where = ResService::Instance().GetResLoadInfo(path);
//     engine::Bundle* bundle = open_bundle(where);
//
// Null when there is none, or a damaged one. Where a download turns out to be damaged it is
// dropped, and the next best copy opened. Whoever opens a bundle this way has to unload it. Main
// thread.
#pragma once

#include <memory>

#include "resources/store/res_load_info.h"

namespace engine {
class Bundle;
class BundleOpening;
}  // namespace engine

namespace client {

engine::Bundle* open_bundle(ResLoadInfo& where);
// One that is known by its path alone: the writable copy, if there is one.
engine::Bundle* open_bundle(const std::string& path);
// The very copy at a place in the form for loading from files, as `Util` gives them.
engine::Bundle* open_bundle_at(const std::string& place);

// The same on another thread. Null when there is nothing to be opened. What turns out to be damaged
// is dropped by the second call, which finds the next best copy: false when there was no such
// thing.
std::shared_ptr<engine::BundleOpening> open_bundle_async(ResLoadInfo& where);
bool drop_damaged_copy(ResLoadInfo& where);

}  // namespace client
