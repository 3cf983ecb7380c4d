/*
 * Keeps the enabled listeners in the order in which they were enabled: the front one hears, and
 * the next takes over once it is disabled.
 */
#include "engine/audio/audio_listener.h"

#include <vector>

#include "engine/object/describe.h"

namespace engine {
namespace {

std::vector<AudioListener*>& enabled_listeners() {
    // Never destroyed, so a listener that is disabled at exit still finds the list.
    static auto* const all = new std::vector<AudioListener*>;
    return *all;
}

}  // namespace

AudioListener* AudioListener::hearing() {
    return enabled_listeners().empty() ? nullptr : enabled_listeners().front();
}

void AudioListener::enable() { enabled_listeners().push_back(this); }
void AudioListener::disable() { std::erase(enabled_listeners(), this); }

void AudioListener::describe(Describe<AudioListener>& c) { c.base<Component>(); }

}  // namespace engine
