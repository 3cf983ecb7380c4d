// `Event`: something that happens, and whoever listens to it.
//
//     Event<bool> pause;
//     const int listener = pause.add([](bool paused) { ... });
//     pause(true);               // calls every listener, in the order they were added
//     pause.remove(listener);
//
// A listener may add and remove listeners, itself too: one that was removed isn't called any more,
// one that was added is called from the next time on.
#pragma once

#include <algorithm>
#include <functional>
#include <utility>
#include <vector>

namespace engine {

template <typename... Args>
class Event {
public:
    using Listener = std::function<void(Args...)>;

    // Gives the listener's number, never 0.
    int add(Listener listener) {
        listeners_.push_back({++last_, std::move(listener)});
        return last_;
    }

    void remove(int number) {
        const auto found = std::find_if(listeners_.begin(), listeners_.end(),
                                        [=](const Entry& entry) { return entry.number == number; });
        if (found == listeners_.end()) return;
        if (calls_ > 0) {
            found->number = 0;  // it may be running: its memory goes when the last call is over
        } else {
            listeners_.erase(found);
        }
    }

    void operator()(Args... args) {
        const Calling calling(*this);
        const int newest = last_;
        for (std::size_t i = 0; i < listeners_.size(); ++i) {
            if (listeners_[i].number == 0 || listeners_[i].number > newest) continue;
            const Listener listener = listeners_[i].call;  // adding one may move them all
            listener(args...);
        }
    }

    bool empty() const { return listeners_.empty(); }

private:
    struct Entry {
        int number;
        Listener call;
    };
    struct Calling {
        explicit Calling(Event& event) : event(event) { ++event.calls_; }
        ~Calling() {
            if (--event.calls_ > 0) return;
            std::erase_if(event.listeners_, [](const Entry& entry) { return entry.number == 0; });
        }
        Event& event;
    };
    std::vector<Entry> listeners_;
    int last_ = 0;
    int calls_ = 0;
};

}  // namespace engine
