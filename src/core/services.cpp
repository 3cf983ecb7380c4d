#include "core/services.h"

#include <vector>

namespace client {
namespace {

std::vector<void (*)()>& made() {
    static auto* const made = new std::vector<void (*)()>;
    return *made;
}

}  // namespace

void Services::add(void (*destroy)()) {
    std::erase(made(), destroy);
    made().push_back(destroy);
}

void Services::destroy_all() {
    while (!made().empty()) {
        const auto destroy = made().back();
        made().pop_back();
        destroy();
    }
}

}  // namespace client
