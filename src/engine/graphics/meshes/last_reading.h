// Whoever needs something of a mesh for good hears here that it is about to become unreadable.
#pragma once

#include "engine/application/event.h"

namespace engine {

class Mesh;

inline Event<Mesh&> last_reading;

}  // namespace engine
