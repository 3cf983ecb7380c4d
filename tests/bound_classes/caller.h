// `Caller`: the running sample game, and lines of Lua that call its bound members there. Whatever
// they break, they break in a process of their own:
//
//     Watched watched;
//     const std::string fault = watched.run([&] {
//         Caller caller(watched.progress);
//         caller.run("self = new('UILabel')");
//         caller.run("self.text = ring");
//     });
//     if (!fault.empty()) ADD_FAILURE() << fault << watched.progress.last_lines;
//
// The lines use the functions of `walk.lua`.
#pragma once

#include <atomic>
#include <functional>
#include <string>

#include "tests/support/client_fixture.h"

namespace walk {

struct Progress {
    std::size_t step;  // whatever the caller counts
    std::atomic<long> lines;
    char last_lines[4000];
};

class Watched {
public:
    Watched();
    ~Watched();

    // Says what went wrong; nothing when the work came to its end. Errors are welcome; a crash, a
    // hang, gigabytes and crowds of threads are not.
    std::string run(const std::function<void()>& work);

    Progress& progress;  // shared with the process, so it stays behind a failure

private:
    std::string folder_;  // outside it, the process changes nothing
};

class Caller : public client::ClientTest {
public:
    explicit Caller(Progress& progress);

    void begin_story() { story_.clear(); }
    void note(const std::string& line);
    bool run(const std::string& line);  // false: it failed
    void run_frame(double seconds = kFrameTime);
    void end();

private:
    void TestBody() override {}

    Progress& progress_;
    std::string story_;
};

}  // namespace walk
