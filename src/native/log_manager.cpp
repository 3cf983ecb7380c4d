/*
 * Keeps all agents by number in one map behind one mutex, with the exported functions as thin
 * wrappers around it. Finding the agent, forming the prefix and writing the line all happen under
 * that lock, so lines of different threads follow one another. A new agent has no file, and
 * printing fails until `LogManager_SetCatagory` has opened one.
 */
#include "native/log_manager.h"

#include <map>
#include <mutex>
#include <string>
#include <string_view>

#include "native/line_file.h"
#include "native/local_clock.h"

namespace native {

namespace {

struct Agent {
    std::string category;
    LineFile file;
};

class LogManager {
public:
    static LogManager& instance() {
        // Never destroyed: others may log until the very end of the process.
        static auto* const manager = new LogManager;
        return *manager;
    }

    std::int64_t add() {
        const std::lock_guard lock(mutex_);
        // Numbers start at 1 and aren't used again, even after `clear`, so a stale one can't reach
        // a newer agent.
        agents_.try_emplace(++last_);
        return last_;
    }

    // Runs `use` on the agent with nobody else at work; -1 when there is no such agent.
    template <typename Use>
    int with(std::int64_t id, Use use) {
        // Held while `use` runs, which therefore mustn't call the manager again: the mutex isn't
        // recursive.
        const std::lock_guard lock(mutex_);
        const auto found = agents_.find(id);
        return found != agents_.end() && use(found->second) ? 0 : -1;
    }

    int print(std::int64_t id, int level, const char* category, std::string_view text) {
        return with(id, [&](Agent& agent) {
            if (!agent.file.is_open()) return false;
            // The chosen category is a temporary string that lives until the prefix has been built
            // from it.
            return agent.file.write(prefix(category ? category : agent.category, level), text);
        });
    }

    bool remove(std::int64_t id) {
        const std::lock_guard lock(mutex_);
        return agents_.erase(id) > 0;
    }

    void clear() {
        const std::lock_guard lock(mutex_);
        agents_.clear();
    }

private:
    // Needs the lock, as the clock is shared and its text lasts only until the next call. Category
    // "Engine" and level 4 give "[12:34:56 Engine 4] ".
    std::string prefix(std::string_view category, int level) {
        std::string out;
        out.reserve(48);
        out.append("[").append(clock_.now()).append(" ").append(category).append(" ");
        return out.append(std::to_string(level)).append("] ");
    }

    std::mutex mutex_;
    LocalClock clock_;
    std::map<std::int64_t, Agent> agents_;
    std::int64_t last_ = 0;
};

// Takes the length as it is: 0 gives an empty line, unlike in `LogManager_print2`, and it mustn't
// be negative.
std::string_view bytes(const std::uint8_t* text, int length) {
    return {reinterpret_cast<const char*>(text), static_cast<std::size_t>(length)};
}

}  // namespace

std::int64_t LogManager_NewLogAgent() { return LogManager::instance().add(); }

int LogManager_Init(std::int64_t agent) {
    // Changes nothing and only tells whether the agent exists.
    return LogManager::instance().with(agent, [](Agent&) { return true; });
}

int LogManager_SetCatagory(std::int64_t id, const char* category, const char* output_file, int,
                           int) {
    return LogManager::instance().with(id, [&](Agent& agent) {
        // Replaces category and file together and closes an earlier file. That one is gone even if
        // the new one can't be opened. Neither string may be null.
        agent = {category, LineFile(output_file)};
        return agent.file.is_open();
    });
}

int LogManager_print2(std::int64_t agent, int level, const char* text, int length) {
    const std::string_view line = length > 0 ? std::string_view(text, length) : text;
    return LogManager::instance().print(agent, level, nullptr, line);
}

int LogManager_print3(std::int64_t agent, int level, const char* category, const std::uint8_t* text,
                      int length) {
    return LogManager::instance().print(agent, level, category, bytes(text, length));
}

int LogManager_printf2(std::int64_t agent, int level, const std::uint8_t* text, int length) {
    return LogManager::instance().print(agent, level, nullptr, bytes(text, length));
}

// Erasing the agent closes its file; stopping it a second time gives -1.
int LogManager_Stop(std::int64_t agent) { return LogManager::instance().remove(agent) ? 0 : -1; }

int LogManager_Destroy() {
    // The manager itself stays, so agents can be added again afterwards.
    LogManager::instance().clear();
    return 0;
}

}  // namespace native
