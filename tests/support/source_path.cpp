/*
 * Puts SOURCE_DIR, a string literal, and a slash before the path.
 */
#include "tests/support/source_path.h"

std::string source_path(std::string_view file) { return SOURCE_DIR "/" + std::string(file); }
