// `WebViewUtil`: opens web pages over the whole screen.
//
//     WebViewUtil.Load("https://studio.example/news")
//
// Each gets a view of its own, which shows once the page has answered with 200 or 304. It ends with
// any other answer, when the player closes it, and when the page sends "close", but not with a
// change of maps. Scripts hear nothing of that; the log does.
#pragma once

#include <string>

#include "engine/math.h"
#include "engine/reset.h"

namespace engine {
template <typename T>
class Describe;
class SceneObject;
}  // namespace engine

namespace client {

class WebViewUtil {
public:
    static inline engine::Vector2 screen_size{0};  // of the views to come
    static inline bool loading = false;            // by the last event of any view

    // It has a `WebView` for each page, and is made when it is missing.
    static engine::SceneObject* webViewObject();
    static void set_webViewObject(engine::SceneObject* object);

    static void SetScreenSize();
    static void Load(const std::string& url);

    static void describe(engine::Describe<WebViewUtil>& c);

private:
    static const engine::Reset reset_;
};

}  // namespace client
