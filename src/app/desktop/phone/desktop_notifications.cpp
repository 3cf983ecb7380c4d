/*
 * Keeps timers by number and compares them with the unscaled clock in `step`, which shows those
 * that are due and then moves them on or drops them.
 */
#include "app/desktop/phone/desktop_notifications.h"

#include "app/desktop/phone/programs.h"
#include "app/desktop/phone/request_data.h"
#include "app/desktop/seat.h"
#include "engine/application/time.h"

namespace client {

void DesktopNotifications::schedule(const std::string& data) {
    const RequestData request(data);
    scheduled_.insert_or_assign(
        request.number("idx"),
        Notification{request.text("title"), request.text("content"),
                     engine::Time::unscaled_now() + 60.0 * request.number("delayMinutes"),
                     60.0 * request.number("periodMinutes")});
}

void DesktopNotifications::unschedule(const std::string& data) {
    scheduled_.erase(RequestData(data).number("idx"));
}

void DesktopNotifications::step() {
    const double now = engine::Time::unscaled_now();
    for (auto& [idx, notification] : scheduled_) {
        if (notification.due > now) continue;
        // One that falls due while the game has focus is passed over, not put off.
        if (!Seat::current || !Seat::current->focused()) {
            // The "--" keeps a title that begins with a dash from being taken for an option.
            Programs::Instance().start(
                {"notify-send", "--", notification.title, notification.content});
        }
        // Counted from now, so periods that were missed aren't made up for.
        if (notification.period > 0) notification.due = now + notification.period;
    }
    // What is still due here has no period, and is done.
    std::erase_if(scheduled_, [now](const auto& entry) { return entry.second.due <= now; });
}

}  // namespace client
