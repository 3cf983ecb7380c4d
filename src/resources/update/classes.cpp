/*
 * Hands four types, one of them the singleton wrapper of another, to the engine's class registry
 * in one call.
 */
#include "resources/update/classes.h"

#include "engine/object/describe.h"
#include "resources/update/level_zip_manager.h"
#include "resources/update/ui_load_panel.h"
#include "resources/update/update_res.h"

namespace client {

void add_update_classes() {
    engine::Classes::add<LevelZipManager, Singleton<LevelZipManager>, UILoadPanel, UpdateRes>();
}

}  // namespace client
