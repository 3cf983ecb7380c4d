#include "platform/activity_helper.h"

#include "core/data/json_helper.h"
#include "core/log/vlog.h"
#include "platform/bridge_text.h"
#include "platform/host_activity.h"
#include "platform/platform_sdk.h"

namespace client {
namespace {

HostActivity::Answer ask(std::string_view key, std::string_view data = "") {
    return PlatformSDK::Instance().CallPlatformFunc(key, data);
}

template <typename T>
T ask_for(std::string_view key, std::string_view data = "") {
    return read_answer<T>(key, ask(key, data));
}

std::string ask_text(std::string_view key) { return ask(key).value_or(""); }

constexpr float kMegabyte = 1024 * 1024;

}  // namespace

std::int32_t ActivityHelper::getNumberOfCPUCores() {
    return ask_for<std::int32_t>("GetNumberOfCPUCores");
}
std::int32_t ActivityHelper::getCPUMaxFreqKHz() {
    return ask_for<std::int32_t>("GetCPUMaxFreqKHz");
}
float ActivityHelper::memory_vail() { return ask_for<float>("GetVailMemory") / kMegabyte; }
std::int32_t ActivityHelper::getBatteryLevel() { return ask_for<std::int32_t>("GetBatteryLevel"); }
std::string ActivityHelper::getManufacturer() { return ask_text("GetManufacturer"); }
std::string ActivityHelper::getAndroidVersion() { return ask_text("GetAndroidVersion"); }

float ActivityHelper::getScreenWidth() { return ask_for<float>("GetScreenWidth"); }
float ActivityHelper::getScreenHeight() { return ask_for<float>("GetScreenHeight"); }
float ActivityHelper::getScreenMetricsWidth() { return ask_for<float>("GetScreenMetricsWidth"); }
float ActivityHelper::getScreenMetricsHeight() { return ask_for<float>("GetScreenMetricsHeight"); }
engine::Vector2 ActivityHelper::getScreenSize() { return {getScreenWidth(), getScreenHeight()}; }
engine::Vector2 ActivityHelper::getScreenPhysicsSize() {
    return {getScreenMetricsWidth(), getScreenMetricsHeight()};
}
float ActivityHelper::getScreenInches() { return ask_for<float>("GetInches"); }
std::int32_t ActivityHelper::getDPI() { return ask_for<std::int32_t>("GetDPI"); }

std::string ActivityHelper::getSdcardRootPath() { return ask_text("GetSdcardRootPath"); }
std::int64_t ActivityHelper::getSDCardAvailaleSize() {
    return ask_for<std::int64_t>("GetSDCardAvailaleSize");
}
bool ActivityHelper::checkSDCardUsable() { return ask_for<bool>("CheckSDCardUsable"); }

std::string ActivityHelper::getPackageName() { return ask_text("GetPkgName"); }
std::string ActivityHelper::getPackageVersion() { return ask_text("GetPackageVersion"); }

std::vector<std::string> ActivityHelper::GetPakFiles(std::string_view directory) {
    const std::string answer = ask("GetPakFiles", directory).value_or("");
    if (answer.empty()) VLog::LogWarning("GetPakFiles is empty!");
    std::vector<std::string> names;
    for (std::string_view rest = answer;;) {
        const std::size_t comma = rest.find(',');
        names.emplace_back(rest.substr(0, comma));
        if (comma == rest.npos) return names;
        rest.remove_prefix(comma + 1);
    }
}

bool ActivityHelper::ExportResourceFile(std::string_view filename, bool overwrite) {
    return ask_for<bool>("ExportResourceFile",
                         JsonHelper::ToJson({{"filename", filename}, {"overwrite", overwrite}}));
}
bool ActivityHelper::ExportResourceDirectory(std::string_view directoryName, bool overwrite) {
    return ask_for<bool>("ExportResourceFile", JsonHelper::ToJson({{"directoryName", directoryName},
                                                                   {"overwrite", overwrite}}));
}
bool ActivityHelper::ExportResourceFile2OtherPath(std::string_view sourceFileName,
                                                  std::string_view desFileName, bool overwrite) {
    return ask_for<bool>("ExportResourceFile2OtherPath",
                         JsonHelper::ToJson({{"sourceFileName", sourceFileName},
                                             {"desFileName", desFileName},
                                             {"overwrite", overwrite}}));
}

std::optional<Bytes> ActivityHelper::readBytesFromAssets(const std::string& path) {
    auto bytes = HostActivity::current().read_bytes("ReadBytesFromAssets", path);
    if (!bytes || bytes->empty()) {
        VLog::LogError("解压后的视频数据为空或者不存在数据内容: {0}", path);
    }
    return bytes;
}
std::optional<Bytes> ActivityHelper::readBytesFromAssets4K(const std::string& path) {
    return HostActivity::current().read_bytes("readBytesFromAssets4K", path);
}
std::optional<Bytes> ActivityHelper::ReadObbBytesFromAssets4K(const std::string& path) {
    return HostActivity::current().read_bytes("ReadObbBytesFromAssets4K", path);
}

void ActivityHelper::showProgress(std::string_view message) { ask("ShowProgress", message); }
void ActivityHelper::closeProgress() { ask("CloseProgress"); }
void ActivityHelper::popUpdateAlertView(std::string_view title, std::string_view message,
                                        std::string_view okString, std::string_view cancelString,
                                        std::string_view url) {
    ask("PopUpdateAlertView", JsonHelper::ToJson({{"title", title},
                                                  {"message", message},
                                                  {"okString", okString},
                                                  {"cancelString", cancelString},
                                                  {"url", url}}));
}
void ActivityHelper::copyToClipBoard(std::string_view text) { ask("CopyToClipBoard", text); }
std::string ActivityHelper::getTextFormClipBoard() { return ask_text("GetTextFormClipBoard"); }
void ActivityHelper::OpenBowser(std::string_view url) { ask("OpenBrowser", url); }
void ActivityHelper::UpdateLibrary(std::string_view fileName) { ask("UpdatePhoto", fileName); }
void ActivityHelper::openCrashReport() { ask("OpenCrashReport"); }
void ActivityHelper::restartApp() { ask("RestartApp"); }

std::string ActivityHelper::getLocalLanguage() { return ask_text("GetLocalLanguage"); }
std::string ActivityHelper::getSystemLanguage() { return ask_text("GetSystemLanguage"); }
void ActivityHelper::saveLanguage(std::string_view code) { ask("SaveLanguage", code); }

}  // namespace client
