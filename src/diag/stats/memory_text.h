// Memory the way that scripts' figures are given: in units of 1,024,000 bytes, with one decimal.
#pragma once

#include <string>

#include "core/text/format.h"

namespace client {

inline std::string thousands_of_kilobytes(std::size_t bytes) {
    return format("{0:F1}", double(bytes) / 1000 / 1024);
}

}  // namespace client
