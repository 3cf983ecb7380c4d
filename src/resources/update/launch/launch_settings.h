// The settings that the launch configuration service sends, as the script table `MobileTable`.
#pragma once

#include <string_view>

namespace client {

// Runs the script that defines the table, with the line that says who released it. Throws
// `ScriptError` when it mayn't be run (`core/data/release_signature.h`), fails, or defines none.
void run_launch_settings(std::string_view lua, std::string_view release = {});

// Hands the table's fields to `ClientInfo` and whom else they concern.
void apply_launch_settings();

}  // namespace client
