// `DesktopActivity`: the host activity of a Linux desktop. It answers for the real machine, reads
// the installed package from a folder, and takes the rest from its settings: a map of keys to
// answers, which also go before its own.
//
//     HostActivity::install(std::make_unique<DesktopActivity>(
//         JsonHelper::ToObjectByPath<DesktopActivity::Settings>("desktop.json")));
//
// Three settings stand in for the player: "LoginResult" is what the login is answered with,
// "PickedPhoto" the file that the photo library gives, and "Microphone" a sound file that is
// recorded. A service that the desktop doesn't have logs a warning, and answers as a refusal would;
// requests that it doesn't know have no answer.
//
// Folders and screen are those of the engine (`engine::Application::folders`, `engine::Screen`).
#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>

#include "platform/host_activity.h"

namespace client {

class DesktopActivity : public HostActivity {
public:
    using Settings = std::map<std::string, std::string, std::less<>>;

    explicit DesktopActivity(Settings settings = {});

    Answer CallPlatformFunc(const std::string& key, const std::string& data,
                            const std::string& lua_callback) override;
    std::optional<Bytes> read_bytes(std::string_view method, const std::string& path) override;
    void call_method(std::string_view method, std::span<const Value> values) override;
    bool fetch(const std::string& url, Answered answered) override;
    bool has_light_sensor() override { return true; }  // a desktop is no emulated phone
    WindowSizes window_sizes() override;
    std::shared_ptr<HostWebView> make_web_view() override;
    std::shared_ptr<HostScreenCapture> load_screen_capture(const std::string& path) override;

    // The client asked to be started anew, and ends.
    bool restart_wanted() const { return restart_wanted_; }

private:
    Settings settings_;
    bool restart_wanted_ = false;

    std::optional<std::string> setting(std::string_view key) const;

    // Requests that have no answer, but do something.
    using Order = void (*)(DesktopActivity& self, const std::string& data);
    static const std::map<std::string_view, Order>& orders();
};

}  // namespace client
