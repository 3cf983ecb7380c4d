/*
 * Describes `WebView` to scripts as a component without further members.
 */
#include "platform/services/web_view.h"

#include "engine/object/describe.h"

namespace client {

void WebView::describe(engine::Describe<WebView>& c) { c.base<Component>(); }

}  // namespace client
