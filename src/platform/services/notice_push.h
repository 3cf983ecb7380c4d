// `NoticePush`: reminders that the system shows while the game isn't in front. The host keeps them,
// by numbers that scripts choose; nobody hears whether it did.
//
//     NoticePush.New():scheduleNotification(7, 30, "The island", "Your crystals are ripe", 0)
#pragma once

namespace engine {
template <typename T>
class Describe;
}

namespace client {

class NoticePush {
public:
    // Throws without a title or content.
    void scheduleNotification(int id, int delayMinutes, const char* title, const char* content,
                              int periodMinutes) const;
    void unscheduleNotification(int idx) const;
    void unscheduleAllNotifications() const;
    void readyForNotificationService() const;

    static void describe(engine::Describe<NoticePush>& c);
};

}  // namespace client
