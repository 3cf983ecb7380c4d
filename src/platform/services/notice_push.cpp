/*
 * Turns each reminder request into a named call to the host, with its arguments packed into one
 * compact JSON object. The class has no fields, so a reminder made through one `NoticePush` can be
 * taken back through another, by its number alone.
 */
#include "platform/services/notice_push.h"

#include <stdexcept>

#include "engine/object/describe.h"
#include "platform/bridge_text.h"
#include "platform/platform_sdk.h"

namespace client {

void NoticePush::scheduleNotification(int id, int delayMinutes, const char* title,
                                      const char* content, int periodMinutes) const {
    // Null is refused before the JSON is built from these pointers, and the host isn't called
    // then. An empty text passes, and the minutes go on unchecked.
    if (!title || !content) throw std::invalid_argument("a notification needs a title and content");
    // The number travels as "idx", the same key that `unscheduleNotification` sends: what was
    // scheduled with 7 is named by {"idx":7} there.
    PlatformSDK::Instance().CallPlatformFunc("ScheduleNotification",
                                             compact_json({{"idx", id},
                                                           {"delayMinutes", delayMinutes},
                                                           {"title", title},
                                                           {"content", content},
                                                           {"periodMinutes", periodMinutes}}));
}

void NoticePush::unscheduleNotification(int idx) const {
    PlatformSDK::Instance().CallPlatformFunc("UnscheduleNotification",
                                             compact_json({{"idx", idx}}));
}

void NoticePush::unscheduleAllNotifications() const {
    PlatformSDK::Instance().CallPlatformFunc("UnscheduleAllNotifications");
}

void NoticePush::readyForNotificationService() const {
    PlatformSDK::Instance().CallPlatformFunc("ReadyForNotificationService");
}

void NoticePush::describe(engine::Describe<NoticePush>& c) {
    // Scripts make their own objects with this constructor; there is no shared instance as with
    // the other services.
    c.constructor<>()
        .function<&NoticePush::scheduleNotification>(
            "scheduleNotification", "id, delayMinutes, title, content, periodMinutes")
        .function<&NoticePush::unscheduleNotification>("unscheduleNotification", "idx")
        .function<&NoticePush::unscheduleAllNotifications>("unscheduleAllNotifications")
        .function<&NoticePush::readyForNotificationService>("readyForNotificationService");
}

}  // namespace client
