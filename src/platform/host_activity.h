// `HostActivity`: the application around the client. It knows the device, the installed package and
// the player's account. On the phone it is the Android activity, on the desktop
// `app/desktop/phone/desktop_activity.h`; whoever starts the client installs one first:
//
//     HostActivity::install(std::make_unique<DesktopActivity>(settings));
//
// The client asks on the main thread and waits for the answer; most of it asks through
// `PlatformSDK` and `ActivityHelper`. What the host has to tell later, it sends back from any
// thread, as a method's name with one text:
//
//     call_back("LoginResult", answer);
//
// `deliver` calls those methods on the scene object "GameMain", once a frame and in order.
#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <stdexcept>
#include <string>
#include <string_view>
#include <variant>

#include "core/data/bytes.h"

namespace client {

class HostScreenCapture;
class HostWebView;

// The host can't do what it is asked for, or there is none.
struct HostError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

class HostActivity {
public:
    using Answer = std::optional<std::string>;
    using Value = std::variant<std::string, std::int32_t, float, bool>;

    virtual ~HostActivity() = default;

    // A request by key. The host may later call the script function `lua_callback`.
    virtual Answer CallPlatformFunc(const std::string& key, const std::string& data,
                                    const std::string& lua_callback) = 0;

    // A whole file by one of the host's reading methods: "ReadBytesFromAssets" and
    // "readBytesFromAssets4K" read the installed package, "ReadObbBytesFromAssets4K" the expansion
    // file. None when there is no such file.
    virtual std::optional<Bytes> read_bytes(std::string_view method, const std::string& path) = 0;

    // A method with values of fixed types and no result, such as those of the audio player.
    virtual void call_method(std::string_view method, std::span<const Value> values) = 0;

    // Fetches a web page and tells `answered` its text, or "error", on the main thread in a later
    // frame. False from a host that has only the request "DoGetRequest", whose answers come as
    // "HttpGetResponse" and don't say what they answer (`host_requests.h`).
    using Answered = std::function<void(const std::string& text)>;
    virtual bool fetch(const std::string& /*url*/, Answered /*answered*/) { return false; }

    virtual bool has_light_sensor() = 0;

    // In pixels from the top. What is visible ends above the bottom while a keyboard is up.
    struct WindowSizes {
        int width, height, bottom, visible_bottom;
    };
    virtual WindowSizes window_sizes() { throw HostError("the host has no window"); }

    // A new one, which shows nothing yet (`services/host_web_view.h`).
    virtual std::shared_ptr<HostWebView> make_web_view() {
        throw HostError("the host has no web view");
    }

    // From that file of the installed package; null when there is no such library.
    virtual std::shared_ptr<HostScreenCapture> load_screen_capture(const std::string& /*path*/) {
        return nullptr;
    }

    static HostActivity& current();
    static void install(std::unique_ptr<HostActivity> activity);  // none takes it away

    static void call_back(std::string method, std::string text);
    static void deliver();
};

}  // namespace client
