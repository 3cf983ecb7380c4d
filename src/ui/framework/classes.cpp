/*
 * Registers the framework's types with the engine, the panels' own list first, so that content and
 * scripts can use them.
 */
#include "ui/framework/classes.h"

#include "engine/object/describe.h"
#include "ui/framework/assets/dynamic_atlas/ui_dynamic_atlas.h"
#include "ui/framework/assets/ui_resource_manager.h"
#include "ui/framework/input_event_manager.h"
#include "ui/framework/panels/classes.h"
#include "ui/framework/richtext/ui_richlabel.h"
#include "ui/framework/scrollview/ui_scroll_view_content.h"
#include "ui/framework/scrollview/ui_scroll_view_system.h"
#include "ui/framework/windows/game_ui_manager.h"
#include "ui/framework/windows/game_ui_panel_base.h"

namespace client {

void add_framework_classes() {
    add_panel_classes();
    // The base is listed too, since the manager's describe names it.
    engine::Classes::add<InputEventManager, Singleton<InputEventManager>>();
    engine::Classes::add<UIDynamicAtlas>();
    engine::Classes::add<RichWidget, UIRichlabel>();
    // LoadingDynamicTemplate has a describe of its own, so it is listed beside the manager that
    // nests it.
    engine::Classes::add<GameUIManager, GameUIPanelBase, UIResourceManager,
                         UIResourceManager::LoadingDynamicTemplate>();
    engine::Classes::add<UIScrollViewContent, UIScrollViewSystem>();
}

}  // namespace client
