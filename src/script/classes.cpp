#include "script/classes.h"

#include "engine/object/describe.h"
#include "script/behaviour_helper.h"
#include "script/cookie_manager.h"

namespace client {

using CookieManagerSpace::CookieManager;

void add_script_classes() {
    engine::Classes::add<BehaviourHelper, CookieManager, Singleton<CookieManager>>();
}

}  // namespace client
