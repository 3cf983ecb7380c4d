/*
 * Registers the cutscene and the concrete components that work with it; their shared bases are not
 * listed.
 */
#include "engine/sequencer/classes.h"

#include "engine/object/class_info.h"
#include "engine/sequencer/cutscene.h"
#include "engine/sequencer/cutscene_items.h"

namespace engine {

void add_sequencer_classes() {
    Classes::add<ActorTrackGroup, Cutscene, PlayAudioAction, SetParentAction, Shot>();
}

}  // namespace engine
