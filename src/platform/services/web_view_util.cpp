/*
 * Opens web pages of the host, each kept by a `WebView` component on one shared root object.
 * `Load` starts a page unseen, and the events set up in `listen` show it on success or destroy its
 * keeper, which ends the view. `loading` and `screen_size` are shared by all pages.
 */
#include "platform/services/web_view_util.h"

#include "core/log/vlog.h"
#include "core/text/mask_address.h"
#include "engine/application/device.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "platform/host_activity.h"
#include "platform/services/web_view.h"

namespace client {
namespace {

engine::Ref<engine::SceneObject> root;

// The view ends with its keeper, so none of these outlives that.
void listen(HostWebView& view, WebView* keeper) {
    view.finished.add([keeper](int status, const std::string& url) {
        VLog::Log("WebView: {0} has finished", mask_address(url));
        // Cleared before the status is judged, so that a refused page doesn't leave it set.
        WebViewUtil::loading = false;
        // 304 means that the page hasn't changed, which is a success too.
        if (status != 200 && status != 304) {
            VLog::LogError("WebView: the page has the status {0}", status);
            return engine::destroy(keeper);
        }
        VLog::Log("WebView: the status {0} is a success", status);
        keeper->view->show();
    });
    view.failed.add([keeper](int code, const std::string& message) {
        VLog::LogError("WebView: the page has failed with {0}: {1}", code, message);
        WebViewUtil::loading = false;
        engine::destroy(keeper);
    });
    view.should_close.add([keeper] { engine::destroy(keeper); });
    view.message.add([keeper](const std::string& raw, const std::string& path) {
        VLog::Log("WebView: the page says {0}", mask_address(raw));
        // Other messages are only logged.
        if (path == "close") engine::destroy(keeper);
    });
}

}  // namespace

const engine::Reset WebViewUtil::reset_{root};

engine::SceneObject* WebViewUtil::webViewObject() {
    // Made when first needed, and kept across scenes so that a scene change doesn't take the open
    // page with it.
    if (!root) {
        root = engine::SceneObject::create("WebViewRoot");
        root->keep_across_scenes();
    }
    return root.get();
}

void WebViewUtil::set_webViewObject(engine::SceneObject* object) { root = object; }

void WebViewUtil::SetScreenSize() {
    screen_size = engine::Vector2(engine::Screen::width(), engine::Screen::height());
}

void WebViewUtil::Load(const std::string& url) {
    // The view comes first: if the host throws, no empty keeper is left on the root.
    const std::shared_ptr<HostWebView> view = HostActivity::current().make_web_view();
    WebView* const keeper = webViewObject()->add_component<WebView>();
    if (!keeper) return;  // its object is ending
    keeper->view = view;
    // Uses the size last stored, not the screen's present one, so `SetScreenSize` has to come
    // before.
    view->set_frame({0, 0, screen_size.x, screen_size.y});
    view->clear_cache();
    view->load(url);
    loading = true;
    // Listening after `load` misses nothing, as the host raises no events within it.
    listen(*view, keeper);
}

void WebViewUtil::describe(engine::Describe<WebViewUtil>& c) {
    c.property<&webViewObject, &set_webViewObject>("webViewObject")
        .property<&screen_size>("screen_size")
        .property<&loading>("loading")
        .function<&SetScreenSize>("SetScreenSize")
        .function<&Load>("Load", "url");
}

}  // namespace client
