#include "core/services.h"

#include <algorithm>
#include <vector>

namespace client {
namespace {

struct Service {
    Services::Slot* slot;
    std::shared_ptr<void> instance;
};

std::vector<Service>& living() {
    static auto* const oldest_first = new std::vector<Service>;
    return *oldest_first;
}

auto find(const Services::Slot* slot) { return std::ranges::find(living(), slot, &Service::slot); }

}  // namespace

void Services::Slot::fill(void* instance, void (*destroy)(void*)) {
    clear();
    living().push_back({this, std::shared_ptr<void>(instance, destroy)});
    instance_ = instance;
}

std::shared_ptr<void> Services::Slot::share() const {
    return instance_ ? find(this)->instance : nullptr;
}

void Services::Slot::clear() {
    if (!instance_) return;
    const auto service = find(this);
    const std::shared_ptr<void> last = std::move(service->instance);  // ends when the list is whole
    living().erase(service);
    instance_ = nullptr;
}

void Services::destroy_all() {
    while (!living().empty()) living().back().slot->clear();
}

}  // namespace client
