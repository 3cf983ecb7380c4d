// The reports that the profilers write for the studio: JSON files in the writable folder.
#pragma once

#include <string>

#include "core/data/json_helper.h"
#include "diag/profilers/ui_profiler.h"

namespace client {

// Throws `std::system_error` when it can't be written; the one before then stays.
void write_report(const std::string& name, const Json& report);

void to_json(Json& json, const UIProfiler::ProfilerInfo& sample);

}  // namespace client
