// `ActivityHelper`: what the client asks of the host activity, one function for each request.
//
// A number or flag that the host doesn't answer throws `AnswerError`; a text is then empty. Main
// thread.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/data/bytes.h"
#include "engine/math.h"

namespace client {

class ActivityHelper {
public:
    // ---- The device ----
    static std::int32_t getNumberOfCPUCores();
    static std::int32_t getCPUMaxFreqKHz();
    static float memory_vail();  // free memory in MB
    static std::int32_t getBatteryLevel();
    static std::string getManufacturer();
    static std::string getAndroidVersion();

    static float getScreenWidth();
    static float getScreenHeight();
    static float getScreenMetricsWidth();
    static float getScreenMetricsHeight();
    static engine::Vector2 getScreenSize();
    static engine::Vector2 getScreenPhysicsSize();
    static float getScreenInches();
    static std::int32_t getDPI();

    static std::string getSdcardRootPath();
    static std::int64_t getSDCardAvailaleSize();  // free bytes
    static bool checkSDCardUsable();

    // ---- The installed package ----
    static std::string getPackageName();
    static std::string getPackageVersion();

    // The names of the files in a packaged folder; one empty name when there are none.
    static std::vector<std::string> GetPakFiles(std::string_view directory);

    // Copies out of the package; true when the copy is there.
    static bool ExportResourceFile(std::string_view filename, bool overwrite);
    static bool ExportResourceDirectory(std::string_view directoryName, bool overwrite);
    static bool ExportResourceFile2OtherPath(std::string_view sourceFileName,
                                             std::string_view desFileName, bool overwrite);

    // A whole packaged file, or one of the expansion file. None when there is no such file.
    static std::optional<Bytes> readBytesFromAssets(const std::string& path);
    static std::optional<Bytes> readBytesFromAssets4K(const std::string& path);
    static std::optional<Bytes> ReadObbBytesFromAssets4K(const std::string& path);

    // ---- The player's surroundings ----
    static void showProgress(std::string_view message);
    static void closeProgress();
    static void popUpdateAlertView(std::string_view title, std::string_view message,
                                   std::string_view okString, std::string_view cancelString,
                                   std::string_view url);
    static void copyToClipBoard(std::string_view text);
    static std::string getTextFormClipBoard();
    static void OpenBowser(std::string_view url);
    static void UpdateLibrary(std::string_view fileName);  // a new picture in the photo library
    static void openCrashReport();
    static void restartApp();

    static std::string getLocalLanguage();
    static std::string getSystemLanguage();
    static void saveLanguage(std::string_view code);
};

}  // namespace client
