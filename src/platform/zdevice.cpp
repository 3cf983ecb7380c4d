/*
 * Answers questions about the device and acts on it, mostly by passing each call on. Some
 * questions go as a text key through `ask` to the platform SDK, whose optional text becomes a
 * string, a flag or megabytes; other calls go to `ActivityHelper`, the engine or
 * `PlatformMsgHandler`. The language takes a longer path: a choice saved in the preferences wins,
 * and without one the system's language name is looked up in the scripts' tables. The one state
 * kept here is whether the language has been asked for before.
 */
#include "platform/zdevice.h"

#include <algorithm>
#include <filesystem>
#include <utility>

#include "core/files/files.h"
#include "core/log/vlog.h"
#include "core/util/util.h"
#include "engine/application/application.h"
#include "engine/application/device.h"
#include "engine/application/preferences.h"
#include "engine/application/vibrator.h"
#include "engine/object/describe.h"
#include "engine/reset.h"
#include "engine/video/movie.h"
#include "platform/activity_helper.h"
#include "platform/bridge_text.h"
#include "platform/host_activity.h"
#include "platform/platform_msg_handler.h"
#include "platform/platform_sdk.h"
#include "script/lua_script_mgr.h"

namespace client {
namespace {

// No value stands for a question without an answer, and the callers choose what that means: the
// text getters fall back to "", while flags and sizes go through `read_answer` and throw.
std::optional<std::string> ask(std::string_view key, std::string_view data = "") {
    return PlatformSDK::Instance().CallPlatformFunc(key, data);
}

bool ask_flag(std::string_view key) { return read_answer<bool>(key, ask(key)); }

// The answer is in bytes, read as 64 bits because a size of 2 GB or more doesn't fit into 32 with
// a sign. It becomes a float before the divisions, so that fractions survive: 1572864 gives 1.5,
// where whole numbers would give 1.
float ask_megabytes(std::string_view key) {
    return static_cast<float>(read_answer<std::int64_t>(key, ask(key))) / 1024 / 1024;
}

// Tries three sources, each for when the one before has nothing: the scripts' `LanguageMapTable`
// by the system's language name, their global `default_language`, and "en". If the table maps
// "German" to "de", the result is "de" and the default isn't looked at.
std::string language_of_system(const std::string& name) {
    VLog::Log(
        "Not find player saved language, get language from systemLanguage, systemLanguage = {0}",
        name);
    LuaScriptMgr& scripts = Singleton<LuaScriptMgr>::Instance();
    const LuaTable languages = scripts.GetLuaTable("LanguageMapTable");
    if (auto code = languages.get<std::string>(name)) return *code;
    // `_G` is Lua's table of global variables, so this reads a global by its name.
    if (auto code = scripts.GetLuaTable("_G").get<std::string>("default_language")) {
        VLog::LogWarning(
            "Language is unknow and get default language from lua, default language = {0}", *code);
        return *code;
    }
    VLog::LogWarning(
        "systemLanguage is unknow and not get default language from lua, set default language to "
        "en");
    return "en";
}

bool firstGet = true;  // of the language
const engine::Reset reset{firstGet};

}  // namespace

ZDevice::ZDevice() = default;
ZDevice::~ZDevice() = default;

std::string ZDevice::getDeviceId() const { return ask("GetDeviceId").value_or(""); }
// The key differs from the method's name here, and the next one is spelled with a single n. Both
// are part of the request to the platform, so they can't be changed on this side alone.
std::string ZDevice::getStaticDeviceid() const { return ask("GetSignalId").value_or(""); }
std::string ZDevice::getChannelId() const { return ask("GetChanelId").value_or(""); }
std::string ZDevice::getMacAddress() const { return ask("GetMacAddress").value_or(""); }
std::string ZDevice::getSdkVersion() const { return ask("GetSdkVersion").value_or(""); }
std::string ZDevice::getDeviceModel() const { return engine::Device::current().model; }
std::string ZDevice::GetManufacturer() const { return ActivityHelper::getManufacturer(); }
std::string ZDevice::getAndroidVersion() const { return ActivityHelper::getAndroidVersion(); }
std::string ZDevice::GetPackageName() const { return ActivityHelper::getPackageName(); }
// Goes by one sensor, so a real device that lacks it counts as an emulator too.
bool ZDevice::isEmulator() const { return !HostActivity::current().has_light_sensor(); }

float ZDevice::getNativeHeapAllocateSize() const {
    return ask_megabytes("GetNativeHeapAllocateSize");
}
float ZDevice::getNativeHeapSize() const { return ask_megabytes("GetNativeHeapSize"); }
float ZDevice::getNativeHeapFreeSize() const { return ask_megabytes("GetNativeHeapFreeSize"); }

bool ZDevice::isWifiConnected() const { return ask_flag("IsWifiConnected"); }
bool ZDevice::is2GConnected() const { return ask_flag("Is2GConnected"); }
bool ZDevice::is3GConnected() const { return ask_flag("Is3GConnected"); }
bool ZDevice::is4GConnected() const { return ask_flag("Is4GConnected"); }
engine::Vector2 ZDevice::getScreenSize() const { return ActivityHelper::getScreenSize(); }
engine::Vector2 ZDevice::getScreenPhysicsSize() const {
    return ActivityHelper::getScreenPhysicsSize();
}
double ZDevice::getScreenInches() const { return ActivityHelper::getScreenInches(); }
int ZDevice::getDPI() const { return ActivityHelper::getDPI(); }
int ZDevice::GetBatteryLevel() const { return ActivityHelper::getBatteryLevel(); }

std::string ZDevice::getCachePath() const { return engine::Application::folders.temporary + "/"; }
std::string ZDevice::getWriteablePath(std::string_view path) const {
    return Util::GetWritablePath(path);
}
// The path goes on as it is, while `CreateDictionary` first turns its own into a writable one.
bool ZDevice::IsFileExist(const std::string& path) const { return file_exists(path); }
// Makes the folders above the file, and nothing with the file's own name: for "a/b/c.txt" the last
// one made is `b`. Folders that are already there count as success.
bool ZDevice::CreateDictionary(std::string_view path) const {
    const std::string file = Util::GetWritablePath(path);
    try {
        // Comes before anything is made on the disk: if it throws, no folder is left behind, and
        // the caller gets false like for any other failure.
        refuse_parent_segments(path);
        std::filesystem::create_directories(std::filesystem::path(file).parent_path());
        return true;
    } catch (const std::exception& error) {
        VLog::Log("CreateDirectory error   file[{0}]    error[{1}]", file, error.what());
        return false;
    }
}

void ZDevice::Vibrate() const { engine::Vibrator::vibrate(); }
// The address travels as the data of the key, and the platform's answer is dropped. `OpenBowser`
// takes the other way, through `ActivityHelper`.
void ZDevice::jumpToLink(std::string_view url) const { ask("OpenLink", url); }
void ZDevice::OpenBowser(std::string_view url) const {
    VLog::Log("OpenBowser begin");
    ActivityHelper::OpenBowser(url);
}
void ZDevice::UpdateLibrary(std::string_view fileName) const {
    VLog::Log("UpdatePhoto begin " + std::string(fileName));
    ActivityHelper::UpdateLibrary(fileName);
}
void ZDevice::CopyToClipBoard(std::string_view text) const {
    ActivityHelper::copyToClipBoard(text);
}
std::string ZDevice::GetTextFormClipBoard() const { return ActivityHelper::getTextFormClipBoard(); }
void ZDevice::restartApp() const { ActivityHelper::restartApp(); }

void ZDevice::PostUploadLog(std::string_view platUserName) const {
    PlatformMsgHandler::StartPostUpload(platUserName);
}
// Returns quietly when there is no such file, so a caller needn't check, but isn't told either.
void ZDevice::PostUploadLogcat(std::string_view platUserName) const {
    if (!file_exists(Util::GetWritablePath("Documents/last_logcat.log"))) return;
    PlatformMsgHandler::StartPostLogcat(platUserName);
    VLog::Log("[Key-Path] ToUpdateFinish , upload logcat");
}
void ZDevice::PostProfilerData(const std::string& url) const {
    PlatformMsgHandler::StartPostUIProfilerFile(url);
}
void ZDevice::PostNetProfilerData() const { PlatformMsgHandler::StartPostNetProfilerFile(); }

// For the package "com.example.game" the key is "com.example.gameLanguage". Reading and saving
// both have to use this method, or a choice would be saved where `getLocalLanguage` doesn't look.
std::string ZDevice::getLanguageKey() const { return GetPackageName() + "Language"; }

// Empty text counts as no choice. The fallback isn't saved, so the client of a player who never
// chose follows the system's language when that changes.
std::string ZDevice::getLocalLanguage() const {
    std::string language = engine::Preferences::text(getLanguageKey());
    if (language.empty()) {
        language = language_of_system(getSystemLanguage());
    } else {
        VLog::Log("Get player saved language = {0}", language);
    }
    // Reads and clears the flag in one step, so that further calls don't repeat the line.
    if (std::exchange(firstGet, false)) VLog::Log("Get Local Language :" + language);
    return language;
}

// The code is stored as given, without a look into the scripts' tables. `getLocalLanguage` reads
// the preferences at each call, so a code that isn't empty counts from the next call on.
void ZDevice::saveLanguage(std::string_view code) const {
    VLog::Log("Save Language To:" + std::string(code));
    engine::Preferences::set_text(getLanguageKey(), code);
    engine::Preferences::save();
}

void ZDevice::PlayMovie(const std::string& path, engine::Color bgColor, int controlMode,
                        int scalingMode) const {
    using engine::Movie;
    // The slash belongs to the test: without it, `/data/files2/a.mp4` would pass as lying in
    // `/data/files`. A path outside both folders, even an absolute one, goes through
    // `GetReadablePath`.
    const bool whole = path.starts_with(Util::m_persistent_data_path + "/") ||
                       path.starts_with(Util::m_streaming_assets_path + "/");
    // The casts take the numbers as they are, so the caller must pass ones that the two enums
    // have.
    Movie::play(whole ? path : Util::GetReadablePath(path), bgColor, Movie::Control(controlMode),
                Movie::Scaling(scalingMode));
}

// Scripts know the methods by these strings, so a C++ method can be renamed as long as its string
// stays, and a new one needs a line here before they can call it. Parameter names stand in the
// order of the C++ parameters. Some methods bound here, such as `getSystemLanguage` and `Is1024M`,
// are defined in other source files.
void ZDevice::describe(engine::Describe<ZDevice>& c) {
    c.base<Singleton<ZDevice>>()
        .enumeration<Platform>("Platform", {{"WINDOWS", WINDOWS},
                                            {"ANDROID", ANDROID},
                                            {"IPHONE", IPHONE},
                                            {"IPAD", IPAD},
                                            {"UNKNOW", UNKNOW}})
        .function<&ZDevice::PlayMovie>("PlayMovie", "path, bgColor, controlMode, scalingMode")
        .function<&ZDevice::getDeviceId>("getDeviceId")
        .function<&ZDevice::getStaticDeviceid>("getStaticDeviceid")
        .function<&ZDevice::getMacAddress>("getMacAddress")
        .function<&ZDevice::getSdkVersion>("getSdkVersion")
        .function<&ZDevice::getDeviceModel>("getDeviceModel")
        .function<&ZDevice::GetManufacturer>("GetManufacturer")
        .function<&ZDevice::getAndroidVersion>("getAndroidVersion")
        .function<&ZDevice::GetPackageName>("GetPackageName")
        .function<&ZDevice::getDeviceSystemInfo>("getDeviceSystemInfo")
        .function<&ZDevice::GetPlatForm>("GetPlatForm")
        .function<&ZDevice::getTargetPlatform>("getTargetPlatform")
        .function<&ZDevice::isEmulator>("isEmulator")
        .function<&ZDevice::getNativeHeapAllocateSize>("getNativeHeapAllocateSize")
        .function<&ZDevice::getNativeHeapSize>("getNativeHeapSize")
        .function<&ZDevice::getNativeHeapFreeSize>("getNativeHeapFreeSize")
        .function<&ZDevice::getNativeVirtualSize>("getNativeVirtualSize")
        .function<&ZDevice::GetUsedMemory>("GetUsedMemory")
        .function<&ZDevice::Is1024M>("Is1024M")
        .function<&ZDevice::IsIos512M>("IsIos512M")
        .function<&ZDevice::isWifiConnected>("isWifiConnected")
        .function<&ZDevice::is2GConnected>("is2GConnected")
        .function<&ZDevice::is3GConnected>("is3GConnected")
        .function<&ZDevice::is4GConnected>("is4GConnected")
        .function<&ZDevice::getScreenSize>("getScreenSize")
        .function<&ZDevice::getScreenPhysicsSize>("getScreenPhysicsSize")
        .function<&ZDevice::getScreenInches>("getScreenInches")
        .function<&ZDevice::getDPI>("getDPI")
        .function<&ZDevice::GetBatteryLevel>("GetBatteryLevel")
        .function<&ZDevice::getCachePath>("getCachePath")
        .function<&ZDevice::getWriteablePath>("getWriteablePath", "path")
        .function<&ZDevice::IsFileExist>("IsFileExist", "path")
        .function<&ZDevice::CreateDictionary>("CreateDictionary", "path")
        .function<&ZDevice::GetLocalResVersion>("GetLocalResVersion")
        .function<&ZDevice::GetResLevel>("GetResLevel")
        .function<&ZDevice::PostUploadLog>("PostUploadLog", "platUserName")
        .function<&ZDevice::PostUploadLogcat>("PostUploadLogcat", "platUserName")
        .function<&ZDevice::PostProfilerData>("PostProfilerData", "url")
        .function<&ZDevice::PostNetProfilerData>("PostNetProfilerData")
        .function<&ZDevice::jumpToLink>("jumpToLink", "url")
        .function<&ZDevice::OpenBowser>("OpenBowser", "url")
        .function<&ZDevice::UpdateLibrary>("UpdateLibrary", "fileName")
        .function<&ZDevice::CopyToClipBoard>("CopyToClipBoard", "text")
        .function<&ZDevice::GetTextFormClipBoard>("GetTextFormClipBoard")
        .function<&ZDevice::restartApp>("restartApp")
        .function<&ZDevice::Vibrate>("Vibrate")
        .function<&ZDevice::VibrateV>("VibrateV", "pattern")
        .function<&ZDevice::getLocalLanguage>("getLocalLanguage")
        .function<&ZDevice::saveLanguage>("saveLanguage", "code")
        .function<&ZDevice::getSystemLanguage>("getSystemLanguage");
}

}  // namespace client
