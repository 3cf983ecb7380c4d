#include "core/content_age.h"

#include "engine/reset.h"

namespace client {
namespace {

int updates = 0;
const engine::Reset reset{updates};

}  // namespace

int ContentAge::now() { return updates; }

std::string ContentAge::keyed(std::string name, int age) {
    return age == 0 ? std::move(name) : std::move(name) + "#" + std::to_string(age);
}

void ContentAge::begin_next() { ++updates; }

}  // namespace client
