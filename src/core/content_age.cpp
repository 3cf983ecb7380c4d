#include "core/content_age.h"

#include "engine/reset.h"

namespace client {
namespace {

int updates = 0;
const engine::Reset reset{updates};

}  // namespace

int ContentAge::now() {
    return updates;
}

void ContentAge::begin_next() {
    ++updates;
}

}  // namespace client
