#include "app/desktop/phone/desktop_activity.h"

#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>

#include "core/files/file_helper_ex.h"
#include "core/host.h"
#include "core/util/util.h"
#include "engine/application/application.h"
#include "engine/application/preferences.h"
#include "platform/activity_helper.h"
#include "platform/core_host.h"
#include "platform/zdevice.h"
#include "tests/support/client_fixture.h"

namespace client {
namespace {

namespace fs = std::filesystem;

class DesktopActivityTest : public ClientTest {
protected:
    DesktopActivityTest() {
        fs::create_directories(folder / "package/scriptspak/android/sub");
        for (const char* file : {"b.pak", "a.pak", "sub/c.pak"}) {
            std::ofstream(folder / "package/scriptspak/android" / file) << file;
        }
        HostActivity::install(std::make_unique<DesktopActivity>(
            DesktopActivity::Settings{{"GetPkgName", "com.studio.game"}}));
        Util::Initpath();
    }
    const fs::path folder = ClientTest::folder;
};

TEST_F(DesktopActivityTest, AnswersWhatStartUpAndUpdateCantDoWithout) {
    EXPECT_GT(ActivityHelper::getNumberOfCPUCores(), 0);
    EXPECT_GE(ActivityHelper::getCPUMaxFreqKHz(), 0);
    EXPECT_GT(ActivityHelper::memory_vail(), 1);
    EXPECT_GT(ActivityHelper::getSDCardAvailaleSize(), 0);
    EXPECT_TRUE(ActivityHelper::checkSDCardUsable());
    EXPECT_GT(ActivityHelper::getScreenInches(), 1);
    EXPECT_GT(ActivityHelper::getDPI(), 0);

    const ZDevice& device = ZDevice::Instance();
    EXPECT_FALSE(device.is2GConnected() || device.is3GConnected() || device.is4GConnected());
    EXPECT_NO_THROW(device.isWifiConnected());
    EXPECT_GE(device.getNativeHeapSize(), device.getNativeHeapFreeSize());
    EXPECT_EQ(device.GetPackageName(), "com.studio.game");
    EXPECT_NE(device.getChannelId(), "");
    EXPECT_NE(ActivityHelper::getPackageVersion(), "");

    const std::string id = device.getDeviceId();
    EXPECT_EQ(id.size(), 32u);
    engine::Preferences::reload();
    EXPECT_EQ(device.getDeviceId(), id);
}

TEST_F(DesktopActivityTest, ThePackageIsAFolder) {
    EXPECT_EQ(ActivityHelper::GetPakFiles("scriptspak/android/"),
              (std::vector<std::string>{"a.pak", "b.pak"}));
    EXPECT_EQ(ActivityHelper::GetPakFiles("scriptspak/none/"), std::vector<std::string>{""});

    const std::string place = "new/a.pak";
    const std::string packaged = "scriptspak/android/a.pak";
    EXPECT_TRUE(ActivityHelper::ExportResourceFile2OtherPath(packaged, place, false));
    EXPECT_TRUE(ActivityHelper::ExportResourceFile2OtherPath(packaged, place, true));
    EXPECT_FALSE(ActivityHelper::ExportResourceFile2OtherPath(packaged, place, false));
    EXPECT_FALSE(ActivityHelper::ExportResourceFile2OtherPath("none.pak", place, true));
    EXPECT_EQ(FileHelperEx::ReadAllText("new/a.pak"), "a.pak");
    EXPECT_TRUE(ActivityHelper::ExportResourceDirectory("scriptspak", true));
    EXPECT_TRUE(fs::exists(folder / "writable/scriptspak/android/sub/c.pak"));

    EXPECT_EQ(FileHelperEx::ReadAllTextInStreamingAsset("/scriptspak/android/b.pak"), "b.pak");
    EXPECT_EQ(ActivityHelper::readBytesFromAssets4K("none.pak"), std::nullopt);
    std::ofstream(folder / "outside") << "x";
    EXPECT_ANY_THROW(ActivityHelper::readBytesFromAssets4K("../outside"));
}

TEST_F(DesktopActivityTest, RemembersTheClipboardAndRefusesMethodsThatItLacks) {
    ZDevice::Instance().CopyToClipBoard("copied");
    EXPECT_EQ(ZDevice::Instance().GetTextFormClipBoard(), "copied");

    HostActivity& desktop = HostActivity::current();
    const HostActivity::Value on[] = {true};
    desktop.call_method("BGMSetLoop", on);
    EXPECT_THROW(desktop.call_method("BGMSetLoop", {}), HostError);
    EXPECT_THROW(desktop.call_method("BGMSeekTo", on), HostError);
    EXPECT_THROW(desktop.call_method("BGMRewind", {}), HostError);
}

}  // namespace
}  // namespace client
