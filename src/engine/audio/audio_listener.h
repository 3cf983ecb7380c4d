// `AudioListener`: the ear. Placed sounds are heard from where its object stands and looks.
//
// Of several, the one hears that has been enabled longest. Without any, the ear is at the origin.
#pragma once

#include "engine/scene/component.h"

namespace engine {

class AudioListener : public Component {
public:
    static AudioListener* hearing();  // null without any

    void enable() override;
    void disable() override;

    static void describe(Describe<AudioListener>& c);
};

}  // namespace engine
