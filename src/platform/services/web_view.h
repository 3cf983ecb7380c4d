// `WebView`: keeps one of the host's web views, which ends with the component.
#pragma once

#include <memory>

#include "engine/scene/component.h"
#include "platform/services/host_web_view.h"

namespace client {

class WebView : public engine::Component {
public:
    std::shared_ptr<HostWebView> view;

    void end() override { view.reset(); }

    static void describe(engine::Describe<WebView>& c);
};

}  // namespace client
