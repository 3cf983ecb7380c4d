/*
 * Holds the steps that `Reset` lines add and runs them on request.
 */
#include "engine/reset.h"

#include <vector>

namespace engine {

struct Reset::Steps {
    static std::vector<const Step*>& all() {
        // Made on first use, since static initializers of different source files run in no fixed
        // order.
        static auto* const steps = new std::vector<const Step*>;
        return *steps;
    }
};

void Reset::keep(const Step* step) { Steps::all().push_back(step); }

void Reset::all() {
    for (const Step* step : Steps::all()) step->run();
}

}  // namespace engine
