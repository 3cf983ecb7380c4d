#include "core/text/type_name.h"

#include <cxxabi.h>

#include <cstdlib>
#include <memory>

namespace client {

std::string type_name(const std::type_info& type) {
    int failed = 0;
    const std::unique_ptr<char, decltype(&std::free)> plain(
        abi::__cxa_demangle(type.name(), nullptr, nullptr, &failed), &std::free);
    const std::string name = plain ? plain.get() : type.name();
    const std::size_t space = name.substr(0, name.find('<')).rfind("::");
    return space == std::string::npos ? name : name.substr(space + 2);
}

}  // namespace client
