/*
 * Opens web pages from Lua and checks where they end up. On the desktop a view first requests the
 * page, hands its address to the browser if the answer is good, and ends itself either way. On a
 * phone the host supplies an embedded view, which stays until the page sends the close message.
 * Tests follow this by counting `WebView` components, and also check that the query's token never
 * reaches the log.
 */
#include "platform/services/web_view.h"

#include "engine/application/device.h"
#include "engine/scene/scene.h"
#include "tests/phone_services/services_fixture.h"
#include "tools/studio_service/http_service.h"

namespace client {
namespace {

class WebPages : public ServicesTest {
protected:
    // Ends the client while `studio`, which its requests go to, still exists.
    ~WebPages() override { end_client(); }
    static std::size_t views() { return engine::Scene::components<WebView>().size(); }

    service::HttpService studio;
};

TEST_F(WebPages, OpenInTheBrowserWhenTheyAnswerWell) {
    open_window();
    install_program("xdg-open");
    studio.answer("/news", {.body = "<p>"});
    studio.answer("/same", {.status = 304});
    // A 304 counts as a good answer too. The others are a missing page, a port where nobody is
    // expected to answer, an address that isn't http, and a word the browser would take for an
    // option.
    const std::pair<std::string, bool> pages[] = {{studio.url("/news?token=secret"), true},
                                                  {studio.url("/same"), true},
                                                  {studio.url("/missing?token=secret"), false},
                                                  {"http://127.0.0.1:1/?token=secret", false},
                                                  {"file:///etc/passwd", false},
                                                  {"--help", false}};
    for (const auto& [url, shown] : pages) {
        SCOPED_TRACE(url);
        forget_log();
        // Loading is reported right after the call, even for an address that will be refused.
        EXPECT_EQ(lua("WebViewUtil.Load('" + url + "') return WebViewUtil.loading"), "true");
        frames_until([] { return views() == 0; });
        EXPECT_EQ(lua("WebViewUtil.loading"), "false");
        EXPECT_EQ(words_of("xdg-open"), shown ? "[" + url + "]" : "");
        // A page that isn't shown leaves exactly one error.
        EXPECT_EQ(errors().size(), shown ? 0u : 1u);
        EXPECT_EQ(logged("secret"), 0);
    }
}

TEST_F(WebPages, AnEndedViewOpensNothing) {
    open_window();
    install_program("xdg-open");
    studio.answer("/news", {.body = "<p>"});
    lua("WebViewUtil.Load('" + studio.url("/news?first") +
        "')"
        "Engine.SceneObject.DestroyNow(WebViewUtil.webViewObject)");
    // The ended view's request has really gone out by now, so its answer could still come; only
    // the second page may reach the browser.
    frames_until([&] { return !studio.requests().empty(); });
    lua("WebViewUtil.Load('" + studio.url("/news") + "')");
    frames_until([] { return views() == 0; });
    EXPECT_EQ(words_of("xdg-open"), "[" + studio.url("/news") + "]");
}

// Notes the order of the calls it gets instead of showing anything.
struct Embedded : HostWebView {
    void set_frame(engine::Rect pixels) override { frame = pixels; }
    void clear_cache() override { steps += "clear "; }
    void load(const std::string&) override { steps += "load "; }
    void show() override { steps += "show"; }

    engine::Rect frame;
    std::string steps;
};

TEST_F(WebPages, OnAPhoneStayUntilTheySayClose) {
    struct Phone : DesktopActivity {
        std::shared_ptr<HostWebView> make_web_view() override {
            return std::make_shared<Embedded>();
        }
    };
    HostActivity::install(std::make_unique<Phone>());
    lua("WebViewUtil.Load('https://studio.example')");
    // The cast holds because `Phone` makes no other kind of view.
    auto& page = static_cast<Embedded&>(*engine::Scene::components<WebView>().at(0)->view);
    EXPECT_EQ(page.frame, (engine::Rect{0, 0, float(engine::Screen::width()),
                                        float(engine::Screen::height())}));
    page.finished(200, "https://studio.example");
    // "closed" only begins like the closing message, so the view must stay.
    page.message("game://closed?token=secret", "closed");
    // Clearing the scene must not take the view along.
    engine::Scene::clear();
    frame();
    ASSERT_EQ(views(), 1u);
    // This is read before the page closes, because `page` may not outlive its view.
    EXPECT_EQ(page.steps, "clear load show");
    page.message("game://close", "close");
    frame();
    EXPECT_EQ(views(), 0u);
    EXPECT_EQ(logged("secret"), 0);
}

}  // namespace
}  // namespace client
