/*
 * Schedules notifications from Lua, moves the game's clock on by minutes, and reads which words
 * the `notify-send` script was given.
 */
#include "tests/phone_services/services_fixture.h"

namespace client {
namespace {

class Notifications : public ServicesTest {
protected:
    Notifications() {
        install_program("notify-send");
        lua("push = NoticePush.New() push:readyForNotificationService()");
    }
    std::string after_minutes(double minutes) {
        frame(60 * minutes);
        return words_of("notify-send");
    }
};

TEST_F(Notifications, ComeOnTimeUnlessThePlayerLooks) {
    open_window();
    // Due once, after 30 minutes. The leading "--" keeps a title such as '--help' from being read
    // as an option, and the backticks arrive untouched.
    lua("push:scheduleNotification(7, 30, '--help', 'Grüße; `id`', 0)");
    EXPECT_EQ(after_minutes(29), "");
    EXPECT_EQ(after_minutes(1), "[--][--help][Grüße; `id`]");
    EXPECT_EQ(after_minutes(60), "");

    // The second call with id 1 replaces the first, and its 5 repeats it every five minutes.
    lua("push:scheduleNotification(1, 1, 'a', 'old', 0) push:scheduleNotification(1, 1, 'a', 'b', "
        "5)"
        "push:scheduleNotification(2, 1, 'c', 'd', 5) push:unscheduleNotification(2)");
    EXPECT_EQ(after_minutes(1), "[--][a][b]");
    EXPECT_EQ(after_minutes(4), "");
    // One that falls due while the player looks is dropped, not put off; the next comes five
    // minutes later.
    player.looks = true;
    EXPECT_EQ(after_minutes(1), "");
    player.looks = false;
    EXPECT_EQ(after_minutes(5), "[--][a][b]");
    lua("push:unscheduleAllNotifications()");
    EXPECT_EQ(after_minutes(5), "");
}

TEST_F(Notifications, NeedTheirTextsAndAWindow) {
    EXPECT_NE(lua_failure("push:scheduleNotification(1, 0, nil, 'b', 0)"), "");
    lua("push:scheduleNotification(1, 0, 'a', 'b', 0)");
    EXPECT_EQ(after_minutes(1), "");
    EXPECT_EQ(logged("notify-send isn't started"), 1);
}

}  // namespace
}  // namespace client
