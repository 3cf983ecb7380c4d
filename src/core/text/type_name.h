// The name of a class as it stands in the code, without its namespaces, for log lines.
#pragma once

#include <string>
#include <typeinfo>

namespace client {

std::string type_name(const std::type_info& type);

}  // namespace client
