// `Programs`: other programs of the desktop, which run beside the game.
//
//     Programs::Instance().start({"notify-send", "--", title, content});
//
// No shell sees the words. Whoever passes on a script's text sees to it that it can't be taken for
// an option.
#pragma once

#include <sys/types.h>

#include <functional>
#include <list>
#include <optional>
#include <string>
#include <vector>

#include "app/desktop/every_frame.h"
#include "core/singleton.h"
#include "core/util/spawn.h"

namespace client {

class Programs : public Singleton<Programs> {
public:
    ~Programs();

    // False, with a warning, when it is missing or there is no `Seat`. A player who looks at the
    // window is told of what is missing. With `ended`, which hears
    // what it has written, it ends with the game; without, it goes on by itself.
    using Ended = std::function<void(const std::string& output)>;
    bool start(std::vector<std::string> words, Ended ended = {});

    bool runs(std::string_view name) const;

private:
    struct Running {
        std::string name;
        pid_t process;
        std::optional<ProgramOutput> output;  // for `ended`
        Ended ended;
    };
    void step();

    std::list<Running> running_;
    EveryFrame frames_{[this] { step(); }};
};

// In whatever the player's desktop opens such addresses with. Throws `HostError` for what is none.
void open_address(const std::string& url);

}  // namespace client
