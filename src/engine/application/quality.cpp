/*
 * Shows the settings to scripts, which write `preset` through `use_preset`, so that choosing one
 * sets the other two with it.
 */
#include "engine/application/quality.h"

#include "engine/object/describe.h"

namespace engine {

void Quality::describe(Describe<Quality>& c) {
    c.name("QualitySettings")
        .constant("presetCount", presets.size())
        .property<[] { return preset; }, &Quality::use_preset>("preset")
        .property<&Quality::pixel_lights>("pixelLights")
        .property<&Quality::screen_waits>("screenWaits");
}

}  // namespace engine
