// Opens the newest copy of a bundle, wherever it is.
//
//     ResLoadInfo where = ResService::Instance().GetResLoadInfo(path);
//     engine::Bundle* bundle = open_bundle(where);
//
// Null when there is none, or a damaged one. Whoever opens a bundle this way has to unload it. Main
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

// The same on another thread. Null when there is nothing to be opened.
std::shared_ptr<engine::BundleOpening> open_bundle_async(ResLoadInfo& where);

}  // namespace client
