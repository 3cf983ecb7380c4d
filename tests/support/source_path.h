// Where a file of the repository is: source_path("sample/scripts/main.lua").
#pragma once

#include <string>
#include <string_view>

std::string source_path(std::string_view file);
