// `Seat`: the player's place in front of the window. A headless client has none, and then opens no
// dialog, no other program and no microphone.
#pragma once

#include <optional>
#include <string>

namespace client {

struct Question {
    std::string text, yes = "Yes", no = "No";  // without a `no`, it only tells something
};

class Seat {
public:
    static inline Seat* current = nullptr;  // it takes itself away before it ends

    // Yes where there is nobody to ask. With an `answer`, nobody is.
    static bool agree(const Question& question) {
        return answer ? *answer : !current || current->agrees(question);
    }
    static inline std::optional<bool> answer;

    virtual bool focused() const = 0;
    virtual bool agrees(const Question& question) = 0;  // waits for the answer
    virtual void set_light(float share) = 0;            // 1 is all

protected:
    ~Seat() = default;
};

}  // namespace client
