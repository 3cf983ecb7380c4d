/*
 * Answers the game's platform requests, which come as a key and a text. `CallPlatformFunc` looks
 * the key up in the settings, then among the answers computed from the machine, then among the
 * orders, which act but return nothing; what an order has to tell comes later through `call_back`.
 * Orders get the activity itself, as some read or change its settings or its restart flag, while
 * answers need only the data. Package reads, web requests and audio calls come in through methods
 * of their own. Questions and the light go to the current seat.
 */
#include "app/desktop/phone/desktop_activity.h"

#include <unistd.h>

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <random>
#include <utility>
#include <vector>

#include "app/desktop/phone/desktop_audio_player.h"
#include "app/desktop/phone/desktop_machine.h"
#include "app/desktop/phone/desktop_notifications.h"
#include "app/desktop/phone/desktop_photos.h"
#include "app/desktop/phone/desktop_recorder.h"
#include "app/desktop/phone/desktop_screen_capture.h"
#include "app/desktop/phone/desktop_web_view.h"
#include "app/desktop/phone/programs.h"
#include "app/desktop/phone/request_data.h"
#include "app/desktop/seat.h"
#include "core/data/json_helper.h"
#include "core/files/file_helper_ex.h"
#include "core/files/files.h"
#include "core/log/vlog.h"
#include "core/text/mask_address.h"
#include "core/text/text.h"
#include "engine/application/application.h"
#include "engine/application/device.h"
#include "engine/application/preferences.h"
#include "engine/application/profiler.h"
#include "engine/application/text_input.h"
#include "net/http/web_requests.h"
#include "platform/bridge_text.h"
#include "resources/update/ui_load_panel.h"

namespace client {
namespace {

namespace fs = std::filesystem;
using engine::Application;
using engine::Preferences;
using engine::Profiler;
using engine::Screen;

// These have no source on the machine, so they are fixed here; the constructor adds them to the
// settings.
const DesktopActivity::Settings kDefaults = {
    {"GetPkgName", "org.example.client"},
    {"GetPackageVersion", "1.0.0"},
    {"GetChanelId", "desktop"},
    {"GetSdkVersion", "0"},
    {"IsOpenObb", "0"},
};

std::string flag(bool value) { return value ? "True" : "False"; }
std::string number(auto value) { return format("{0}", value); }

// The path is checked before it is joined to the folder. Package reads, listings and the sources
// of copies all come through here, so a new one should too.
std::string packaged(const std::string& path) {
    refuse_parent_segments(path);
    return Application::folders.packaged + "/" + path;
}

// The diagonal in pixels divided by the pixels per inch: 1280 by 720 at a density of 96 gives
// about 1469 / 96, or 15.3 inches.
float diagonal_in_inches() {
    return std::hypot(static_cast<float>(Screen::width()), static_cast<float>(Screen::height())) /
           Screen::density;
}

// The names of the files in a packaged folder, joined by commas.
std::string list_package(const std::string& directory) {
    std::vector<std::string> names;
    // With an error code, a folder that can't be opened gives an iterator already at its end, so
    // the answer is an empty list and no exception.
    std::error_code missing;
    for (const auto& entry : fs::directory_iterator(packaged(directory), missing)) {
        if (entry.is_regular_file()) names.push_back(entry.path().filename());
    }
    // A directory is read in no particular order; sorting keeps the answer the same from call to
    // call.
    std::ranges::sort(names);
    std::string list;
    for (const std::string& name : names) list += (list.empty() ? "" : ",") + name;
    return list;
}

// To a path of the writable folder.
bool export_file(const std::string& name, const std::string& path, bool overwrite) {
    // The target is checked here and the source in `packaged`, as `export_to_other_path` takes the
    // two from separate fields.
    refuse_parent_segments(path);
    return FileHelperEx::CopyFile(packaged(name), Application::folders.persistent + "/" + path,
                                  overwrite);
}

// A file or a whole folder, to the same path in the writable folder.
bool export_to_writable(const std::string& data) {
    const Json order = JsonHelper::ToObject(data);
    const bool overwrite = order.at("overwrite");
    const auto copy = [&](const std::string& name) { return export_file(name, name, overwrite); };
    // A file name goes before a folder name when the order has both. `overwrite` is needed either
    // way, since `at` throws on a missing key.
    if (order.contains("filename")) return copy(order.at("filename"));

    const std::string folder = order.at("directoryName");
    // Starts as true for a folder that exists, so one without files counts as exported.
    bool whole = fs::is_directory(packaged(folder));
    if (!whole) return false;
    for (const auto& entry : fs::recursive_directory_iterator(packaged(folder))) {
        if (entry.is_directory()) continue;
        // `&=` still evaluates the copy after a failure, so one bad file doesn't keep the rest
        // from being copied. The path is made relative to the package, not to the folder asked
        // for: `maps/a/b.bin` keeps its whole name in the writable folder.
        whole &= copy(fs::relative(entry.path(), Application::folders.packaged));
    }
    return whole;
}

bool export_to_other_path(const std::string& data) {
    const Json order = JsonHelper::ToObject(data);
    return export_file(order.at("sourceFileName"), order.at("desFileName"), order.at("overwrite"));
}

// Made up once, and the same from then on.
std::string device_id() {
    std::string id = Preferences::text("device_id");
    if (id.empty()) {
        std::random_device random;
        // Four random numbers of eight hexadecimal digits each make an id of 32 characters; the
        // padding keeps that length when a number is small.
        for (int i = 0; i < 4; ++i) id += format("{0:x8}", random());
        Preferences::set_text("device_id", id);
        Preferences::save();
    }
    return id;
}

// In the words of the game's loading screen, which speaks the player's language.
void ask_to_quit() {
    const Question question{UILoadPanel::text("quit_question", "Quit the game?"),
                            UILoadPanel::text("quit", "Yes"), UILoadPanel::text("stay", "No")};
    // Only a yes is called back; after a no, the game hears nothing and goes on.
    if (Seat::agree(question)) HostActivity::call_back("QuitGame", "");
}

void set_light(int percent) {
    if (!Seat::current) return VLog::LogWarning("there is no window whose light could be set");
    // Turns percent into a fraction and clamps it first: 40 becomes 0.4, and 150 becomes 1.
    Seat::current->set_light(float(std::clamp(percent, 0, 100)) / 100);
}

void offer_newer_application(const std::string& data) {
    const RequestData alert(data);
    if (!Seat::current) return VLog::LogWarning("no window tells of the newer application");
    // Starts with the question's own default words, which an empty text in the request leaves in
    // place.
    Question question{alert.text("message")};
    if (const auto& yes = alert.text("okString"); !yes.empty()) question.yes = yes;
    if (const auto& no = alert.text("cancelString"); !no.empty()) question.no = no;
    if (Seat::current->agrees(question)) open_address(alert.text("url"));
}

void lack(std::string_view what) { VLog::LogWarning("the desktop has no {0}", what); }

// For requests whose result comes by callback: after the warning, the failure is called back as
// well, so that a script that waits for it gets one. `lack` alone is for those that are told
// nothing.
void refuse(std::string_view what, std::string method, std::string answer) {
    lack(what);
    HostActivity::call_back(std::move(method), std::move(answer));
}

using Data = const std::string&;
// Requests that are answered at once. The lambdas capture nothing, so that they convert to plain
// function pointers, and the keys are views of literals, which outlive the map.
const std::map<std::string_view, std::string (*)(Data data)> kAnswers = {
    {"GetTextFormClipBoard",
     [](const std::string&) -> std::string { return engine::Clipboard::text(); }},
    {"GetDeviceId", [](Data) { return device_id(); }},
    {"GetSignalId", [](Data) { return device_id(); }},
    {"GetManufacturer", [](Data) { return machine_maker(); }},
    {"GetAndroidVersion", [](Data) { return system_version(); }},
    {"GetNumberOfCPUCores", [](Data) { return number(processor_cores()); }},
    {"GetCPUMaxFreqKHz", [](Data) { return number(processor_frequency()); }},
    {"GetVailMemory", [](Data) { return number(free_memory()); }},
    {"GetNativeHeapAllocateSize", [](Data) { return number(Profiler::memory().in_use); }},
    {"GetNativeHeapSize", [](Data) { return number(Profiler::memory().reserved); }},
    {"GetNativeHeapFreeSize",
     [](Data) {
         // Both numbers come from one reading, so they fit together: 64 MB reserved with 48 in use
         // leave 16. Two readings could differ in between.
         const Profiler::Memory heap = Profiler::memory();
         return number(heap.reserved - heap.in_use);
     }},
    {"GetBatteryLevel", [](Data) { return number(battery_level()); }},

    // A desktop's network costs nothing, like a phone's Wi-Fi.
    {"IsWifiConnected", [](Data) { return flag(network().connected); }},
    {"Is2GConnected", [](Data) { return flag(false); }},
    {"Is3GConnected", [](Data) { return flag(false); }},
    {"Is4GConnected", [](Data) { return flag(false); }},
    {"GetMacAddress", [](Data) { return network().hardware_address; }},

    {"GetScreenWidth", [](Data) { return number(Screen::width()); }},
    {"GetScreenHeight", [](Data) { return number(Screen::height()); }},
    {"GetScreenMetricsWidth", [](Data) { return number(Screen::width()); }},
    {"GetScreenMetricsHeight", [](Data) { return number(Screen::height()); }},
    {"GetInches", [](Data) { return number(diagonal_in_inches()); }},
    {"GetDPI", [](Data) { return number(std::lround(Screen::density)); }},
    {"GetOrientation",
     [](Data) {
         // A square screen counts as portrait.
         return std::string(Screen::width() > Screen::height() ? "landscape" : "portrait");
     }},
    {"GetSystemLanguage", [](Data) { return engine::Device::current().language; }},
    {"GetLocalLanguage", [](Data) { return engine::Device::current().language; }},

    {"GetSdcardRootPath", [](Data) { return Application::folders.persistent; }},
    {"CheckSDCardUsable",
     [](Data) { return flag(access(Application::folders.persistent.c_str(), W_OK) == 0); }},
    {"GetSDCardAvailaleSize",
     [](Data) { return number(fs::space(Application::folders.persistent).available); }},
    {"GetPakFiles", list_package},
    {"ExportResourceFile", [](Data data) { return flag(export_to_writable(data)); }},
    {"ExportResourceFile2OtherPath", [](Data data) { return flag(export_to_other_path(data)); }},
};

}  // namespace

DesktopActivity::DesktopActivity(Settings settings) : settings_(std::move(settings)) {
    // `insert` leaves keys that are already there, so the defaults only fill the gaps in the given
    // settings.
    settings_.insert(kDefaults.begin(), kDefaults.end());
}

// A member rather than a table beside `kAnswers`, because its lambdas use private parts of the
// activity. The map is built at the first call and shared by all activities.
const std::map<std::string_view, DesktopActivity::Order>& DesktopActivity::orders() {
    static const Order open = [](auto&, const std::string& data) { open_address(data); };
    static const Order restart = [](DesktopActivity& self, const std::string&) {
        // Set before quitting, so that whoever sees the application end can already tell a restart
        // from a plain exit.
        self.restart_wanted_ = true;
        Application::quit();
    };
    static const std::map<std::string_view, Order> orders = {
        {"OpenLink", open},
        {"OpenBrowser", open},
        {"RestartApp", restart},
        {"RebootApplication", restart},
        {"DoGetRequest",
         [](DesktopActivity& self, Data url) {
             // The callback gets the page's text, or the word `error` when the request failed; see
             // `fetch`.
             self.fetch(url, [](const std::string& text) { call_back("HttpGetResponse", text); });
         }},
        {"SaveLanguage",
         [](DesktopActivity& self, const std::string& data) {
             // Settings are looked up first, so from now on this text is the answer to
             // `GetLocalLanguage` instead of the device's language. `GetSystemLanguage` stays as
             // it was. It is kept in this object only.
             self.settings_["GetLocalLanguage"] = data;
         }},
        {"CopyToClipBoard",
         [](auto&, const std::string& data) { engine::Clipboard::set_text(data); }},
        {"ExitDialog", [](auto&, Data) { ask_to_quit(); }},
        {"PopUpdateAlertView", [](auto&, Data data) { offer_newer_application(data); }},
        {"SetLight",
         [](auto&, Data data) { set_light(read_answer<std::int32_t>("SetLight", data)); }},
        {"ResetLight", [](auto&, Data) { set_light(100); }},

        {"ScheduleNotification",
         [](auto&, Data data) { DesktopNotifications::Instance().schedule(data); }},
        {"UnscheduleNotification",
         [](auto&, Data data) { DesktopNotifications::Instance().unschedule(data); }},
        {"UnscheduleAllNotifications",
         [](auto&, Data) { DesktopNotifications::DestroyInstance(); }},

        {"OpenPhotoLibrary",
         [](DesktopActivity& self, Data) { pick_photo(self.setting("PickedPhoto")); }},
        {"UpdatePhoto", [](auto&, Data) { lack("photo library that pictures go to"); }},
        {"OpenCamera", [](auto&, Data) { refuse("camera", "ImagePicker_OnPickFinish", ""); }},
        {"ResizeJpegImage", [](auto&, Data data) { resize_photo(data); }},

        {"StartRecord",
         [](DesktopActivity& self, Data) {
             // The setting may be absent; the recorder gets the optional as it is, and so does the
             // photo picker.
             DesktopRecorder::Instance().start(self.setting("Microphone"));
         }},
        {"StopRecord", [](auto&, Data) { DesktopRecorder::Instance().stop(); }},
        {"PlayRecord", [](auto&, Data data) { DesktopRecorder::Instance().play(data); }},
        {"EndRecord", [](auto&, Data) { DesktopRecorder::Instance().end_playing(); }},
        {"VoiceStart",
         [](auto&, Data) {
             refuse("speech recognition", "IflytekVoiceHelper_OnVoiceFinish", "error@0@");
         }},

        {"OpenLogin",
         [](DesktopActivity& self, Data) {
             // Calls back at once with the prepared result. Without one there is only the warning
             // and no callback.
             if (const auto result = self.setting("LoginResult"))
                 return call_back("LoginResult", *result);
             VLog::LogWarning("the settings have no LoginResult: nobody is logged in");
         }},
        {"OpenPay", [](auto&, Data) { lack("payment service"); }},
        {"OpenUserPanel", [](auto&, Data) { lack("page for the player's account"); }},
    };
    return orders;
}

HostActivity::Answer DesktopActivity::CallPlatformFunc(const std::string& key,
                                                       const std::string& data,
                                                       const std::string& /*lua_callback*/) {
    // The test is whether the key exists, not whether its text is empty: an empty setting is an
    // answer too. A setting named like an order replaces it, so with `OpenLink` set no page is
    // opened.
    if (Answer set = setting(key)) return set;
    if (const auto answer = kAnswers.find(key); answer != kAnswers.end()) {
        return answer->second(data);
    }
    if (const auto order = orders().find(key); order != orders().end()) order->second(*this, data);
    // An order that was carried out and a key that nobody knows both end here, so the caller can't
    // tell them apart by the answer.
    return std::nullopt;
}

std::optional<Bytes> DesktopActivity::read_bytes(std::string_view method, const std::string& path) {
    if (method == "ReadObbBytesFromAssets4K") return std::nullopt;  // there is no expansion file
    // These three names read alike here. Any other is an error of the caller and throws, while a
    // file that isn't there is an ordinary case and gives no bytes.
    if (method != "ReadBytesFromAssets" && method != "readBytesFromAssets" &&
        method != "readBytesFromAssets4K") {
        throw HostError(format("the desktop has no method {0}", method));
    }
    const std::string file = packaged(path);
    if (!file_exists(file)) return std::nullopt;
    return read_file(file);
}

bool DesktopActivity::fetch(const std::string& url, Answered answered) {
    // The first function makes the request and the second takes its result. Both hold copies of
    // the address, because the reference may be gone by the time they run.
    WebRequests::Instance().start(
        [url](engine::StopToken stop) {
            return http_fetch({.url = url, .goes_once = true, .unpack = true, .stop = stop});
        },
        [url, answered = std::move(answered)](const HttpResponse& answer) {
            // Only a failed request counts as an error here; the status of an answer isn't looked
            // at. The body is made valid UTF-8, as it is handed on as text.
            if (answer.error.empty()) return answered(valid_utf8(as_text(answer.body)));
            VLog::Log("the host can't fetch {0}: {1}", mask_address(url), answer.error);
            answered("error");
        });
    // Says that the request was taken on, not that it succeeded; the outcome comes through
    // `answered`.
    return true;
}

void DesktopActivity::call_method(std::string_view method, std::span<const Value> values) {
    // The audio player gets each call, whatever the method's name, so a method for another service
    // must be told apart here first.
    DesktopAudioPlayer::Instance().call(method, values);
}

HostActivity::WindowSizes DesktopActivity::window_sizes() {
    // One height stands for all three: a window of 1280 by 720 gives 1280, 720, 720, 720.
    const int height = engine::Screen::height();
    return {engine::Screen::width(), height, height, height};
}

std::shared_ptr<HostScreenCapture> DesktopActivity::load_screen_capture(const std::string&) {
    return std::make_shared<DesktopScreenCapture>();
}

std::shared_ptr<HostWebView> DesktopActivity::make_web_view() {
    return std::make_shared<DesktopWebView>();
}

std::optional<std::string> DesktopActivity::setting(std::string_view key) const {
    // The map's transparent comparison finds a view without making a string of it. The result is a
    // copy, so a later `SaveLanguage` doesn't change what a caller holds.
    const auto found = settings_.find(key);
    return found == settings_.end() ? std::nullopt : std::optional(found->second);
}

}  // namespace client
