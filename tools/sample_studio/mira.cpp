/*
 * Sends one guest of the game server round a closed path of stops, on a thread of its own, and has
 * her speak. `hear` runs on whichever thread brings the server's news, and queues each reply with
 * the time it falls due. `speak_until`, on the strolling thread, waits out the walks and stays and
 * says what falls due meanwhile. The two share the queue under `lock_`, and `changed_` wakes the
 * stroller for a new line or for the end.
 */
#include "tools/sample_studio/mira.h"

#include <cmath>
#include <iterator>
#include <string_view>

namespace tools {
namespace {

using std::chrono::milliseconds;

constexpr std::string_view kMap = "island";
constexpr float kSpeed = 1.4f;  // metres a second, as in "game/visitors"
constexpr milliseconds kThinking(1500);
constexpr milliseconds kNoticing(5000);  // by then the newcomer sees her, too

struct Stop {
    float x, z;
    int seconds;  // that she stays
};
constexpr Stop kRound[]{{1.5f, -2.4f, 6}, {-1.7f, -2.2f, 4}, {-5.4f, -2.6f, 7},
                        {-5.2f, 2.4f, 5}, {-1.8f, 2.0f, 6},  {2.2f, 1.6f, 5}};

// At every third stop she has one of these to say.
constexpr const char* kThoughts[]{
    "These crystals never turn twice the same way.",
    "I can hear the sea through the gate.",
    "Have you seen the island at night? It glows!",
    "One day I shall ride that beast with the saddle.",
    "They say that the light sleeps in the first stone.",
    "I hope that it snows again soon.",
    "Somebody left a lovely line in the visitor's book.",
};

constexpr const char* kAnswers[]{
    "I am here, {}! Isn't it a fine day?",
    "Have you been through the door of light, {}? It is always midnight there.",
    "Tap a crystal, {}. They like that.",
    "The deer are shy, {}. Don't swing your sword at them!",
};

std::string addressed(std::string_view words, const std::string& name) {
    const auto gap = words.find("{}");
    return std::string(words.substr(0, gap)) + name + std::string(words.substr(gap + 2));
}

}  // namespace

// `enter` may call `hear` before it returns, so what `hear` uses is declared ahead of `self_`.
// `thread_` is declared last, as `stroll` needs `self_` and `ended_`.
Mira::Mira(SampleServer& server)
    : server_(server),
      self_(server.enter("Mira", [this](const auto& news) { hear(news); })),
      thread_(&Mira::stroll, this) {}

Mira::~Mira() {
    {
        const std::lock_guard guard(lock_);
        ended_ = true;
    }
    changed_.notify_one();
    // The thread must be over before `leave`: its `go` and `say` look up `self_`, which `leave`
    // removes.
    thread_.join();
    server_.leave(self_);
}

void Mira::hear(const SampleServer::News& news) {
    const std::lock_guard guard(lock_);
    const auto answer = [&](std::string_view words, milliseconds after) {
        words_.emplace(Clock::now() + after, addressed(words, news.name));
        changed_.notify_one();
    };
    switch (news.kind) {
        case SampleServer::News::kWent:
            if (news.place.map == kMap && greeted_.insert(news.who).second) {
                answer("Hello, {}! Welcome to the island.", kNoticing);
            }
            break;
        case SampleServer::News::kSaid:
            // Her own words come back with the number 0, and answering those would go on for ever.
            if (news.who != 0) answer(kAnswers[answers_++ % std::size(kAnswers)], kThinking);
            break;
        case SampleServer::News::kLeft:
            greeted_.erase(news.who);
            break;
    }
}

bool Mira::speak_until(Clock::time_point time) {
    std::unique_lock guard(lock_);
    while (!ended_ && Clock::now() < time) {
        const auto next = words_.begin();
        if (next == words_.end() || next->first > Clock::now()) {
            changed_.wait_until(guard, next == words_.end() ? time : std::min(time, next->first));
            continue;
        }
        const std::string text = std::move(next->second);
        words_.erase(next);
        // `say` calls `hear` on this same thread, which takes `lock_` again, so holding it here
        // would block for good.
        guard.unlock();  // the server tells her too
        server_.say(self_, text);
        guard.lock();
    }
    return !ended_;
}

void Mira::stroll() {
    const Stop* last = &kRound[std::size(kRound) - 1];
    for (std::size_t i = 0;; ++i) {
        const Stop& stop = kRound[i % std::size(kRound)];
        server_.go(self_, {std::string(kMap), stop.x, stop.z});
        // The server hears the goal at once, and the walk is only waited out: from (2.2, 1.6) to
        // (1.5, -2.4) is about 4.06 metres, so 2.9 seconds.
        const float seconds = std::hypot(stop.x - last->x, stop.z - last->z) / kSpeed;
        if (!speak_until(Clock::now() + milliseconds(int(seconds * 1000)))) return;
        // i = 1, 4, 7 give the thoughts 0, 1, 2, and i = 22 begins again at 0.
        if (i % 3 == 1) server_.say(self_, kThoughts[i / 3 % std::size(kThoughts)]);
        if (!speak_until(Clock::now() + std::chrono::seconds(stop.seconds))) return;
        last = &stop;
    }
}

}  // namespace tools
