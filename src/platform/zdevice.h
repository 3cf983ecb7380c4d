// `ZDevice`: everything that scripts and the client ask about the device and its player.
//
//     ZDevice::Instance().GetPlatForm()             "android": part of resource paths and addresses
//     ZDevice::Instance().getLocalLanguage()        the language of the whole client
//
// Most answers come from the host activity, anew for each question: a number or flag that it
// doesn't answer throws `AnswerError`. Main thread.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "core/singleton.h"
#include "engine/math.h"

namespace client {

class ZDevice : public Singleton<ZDevice> {
public:
    ZDevice();
    ~ZDevice();

    enum Platform { WINDOWS = 0, ANDROID = 3, IPHONE = 4, IPAD = 5, UNKNOW = 6 };

    // ---- Who it is ----
    std::string getDeviceId() const;
    std::string getStaticDeviceid() const;
    std::string getChannelId() const;  // who distributes this client
    std::string getMacAddress() const;
    std::string getSdkVersion() const;
    std::string getDeviceModel() const;
    std::string GetManufacturer() const;
    std::string getAndroidVersion() const;
    std::string GetPackageName() const;
    std::string getDeviceSystemInfo() const { return "android"; }
    std::string GetPlatForm() const { return "android"; }
    Platform getTargetPlatform() const { return ANDROID; }
    bool isEmulator() const;  // has no light sensor

    // ---- Memory, in MB ----
    float getNativeHeapAllocateSize() const;
    float getNativeHeapSize() const;
    float getNativeHeapFreeSize() const;
    int getNativeVirtualSize() const { return 0; }
    int GetUsedMemory() const { return static_cast<int>(getNativeHeapAllocateSize()); }
    bool Is1024M() const;  // at most; render/device_memory.cpp
    bool IsIos512M() const { return false; }

    // ---- Network, screen, battery ----
    bool isWifiConnected() const;
    bool is2GConnected() const;
    bool is3GConnected() const;
    bool is4GConnected() const;
    engine::Vector2 getScreenSize() const;
    engine::Vector2 getScreenPhysicsSize() const;
    double getScreenInches() const;
    int getDPI() const;
    int GetBatteryLevel() const;

    // ---- Files ----
    std::string getCachePath() const;  // ends with "/"
    std::string getWriteablePath(std::string_view path) const;
    bool IsFileExist(const std::string& path) const;
    // Makes the folder for the writable copy of that path.
    bool CreateDictionary(std::string_view path) const;
    int GetLocalResVersion() const;  // resources/store/device_resources.cpp
    int GetResLevel() const;         // the same

    // ---- The player's surroundings ----
    void jumpToLink(std::string_view url) const;
    void OpenBowser(std::string_view url) const;
    void Vibrate() const;
    void UpdateLibrary(std::string_view fileName) const;  // a new picture in the photo library
    void CopyToClipBoard(std::string_view text) const;
    std::string GetTextFormClipBoard() const;
    void restartApp() const;
    // Over the whole screen; the two modes number those of `engine/video/movie.h`. The path is a
    // resource's, unless it begins with the writable or the packaged folder.
    void PlayMovie(const std::string& path, engine::Color bgColor, int controlMode,
                   int scalingMode) const;
    void VibrateV(int /*type*/) const {}  // means nothing on this platform

    // ---- Logs and reports for the studio; see `PlatformMsgHandler` ----
    void PostUploadLog(std::string_view platUserName) const;
    void PostUploadLogcat(std::string_view platUserName) const;
    void PostProfilerData(const std::string& url) const;
    void PostNetProfilerData() const;

    // ---- Language ----
    std::string getLanguageKey() const;  // under which the player's choice is remembered
    // A code such as "en": the player's choice, else what the scripts' tables make of the system's
    // language.
    std::string getLocalLanguage() const;
    void saveLanguage(std::string_view code) const;
    std::string getSystemLanguage() const;  // a name such as "English", or "Unknown"

    static void describe(engine::Describe<ZDevice>& c);
};

}  // namespace client
