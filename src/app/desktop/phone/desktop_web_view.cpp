/*
 * Stands in for a page view: `load` only asks for the address's status and tells the view whether
 * it finished or failed, and `show` passes the address to `open_address` and closes the view.
 */
#include "app/desktop/phone/desktop_web_view.h"

#include <stdexcept>

#include "app/desktop/phone/programs.h"
#include "core/text/text.h"
#include "net/http/web_requests.h"

namespace client {
namespace {

HttpResponse request_status(const std::string& url, engine::StopToken stop) {
    const std::string plain = in_lower_case(url);
    if (!plain.starts_with("http://") && !plain.starts_with("https://")) {
        throw std::invalid_argument("this is no address of a page");
    }
    // The content isn't wanted, so the callback throws as soon as it is handed some.
    return http_fetch({.url = url, .stop = stop},
                      [](auto) { throw std::runtime_error("the status is enough"); });
}

}  // namespace

void DesktopWebView::load(const std::string& url) {
    url_ = url;
    // The answer can come after the view is gone, so it holds only a weak pointer and is then
    // dropped. The address is a copy, as another `load` may change `url_` meanwhile. A status of 0
    // means that there was no answer.
    WebRequests::Instance().start(
        [url](engine::StopToken stop) { return request_status(url, stop); },
        [url, waiting = weak_from_this()](const HttpResponse& answer) {
            const auto view = waiting.lock();
            if (!view) return;
            answer.status != 0 ? view->finished(answer.status, url)
                               : view->failed(kNoAnswer, answer.error);
        });
}

void DesktopWebView::show() {
    open_address(url_);
    should_close();
}

}  // namespace client
