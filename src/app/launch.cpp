/*
 * Writes the reason for a failed start to the log, then raises `failed`.
 */
#include "app/launch.h"

#include "core/log/vlog.h"
#include "engine/reset.h"

namespace client {
namespace {

const engine::Reset reset{Launch::without_update};

}  // namespace

void Launch::fail(std::string_view why) {
    VLog::LogError("The game can't start: {0}", why);
    failed();
}

}  // namespace client
