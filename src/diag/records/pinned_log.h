// `PinnedLog`: messages that stay on the editor's screen. A running client has no such place, so
// nothing is kept.
#pragma once

#include <string_view>

namespace client {

struct PinnedLog {
    static int AddMsg(std::string_view /*msg*/) { return -1; }  // the key to remove it by
    static void RemoveMsg(int /*key*/) {}
    static void ClearAll() {}
};

}  // namespace client
