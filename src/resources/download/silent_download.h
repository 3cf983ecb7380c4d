// `SilentDownload`: gets what a partial client still lacks while the game is played, and makes it a
// full one once everything is there.
//
// It hands one file every few frames to the service's queue, those that the game wants first before
// the rest. Files that can't be had are asked for again later, until there is nothing left that
// can't; one that came and couldn't be kept isn't, since that would cost the player's data in vain.
// Only if all are there, and both lists could be read, is the client complete. Main thread.
#pragma once

#include <string>
#include <unordered_set>
#include <vector>

#include "engine/scene/routine.h"

namespace client {

class ResService;

class SilentDownload {
public:
    explicit SilentDownload(ResService& service) : service_(service) {}

    void start();  // anew, if it runs
    void stop();   // what is queued stays so
    void pause();  // while the game is updated
    void go_on();
    void add(const std::string& path);

    engine::Routine check_remaining();

private:
    ResService& service_;
    bool wanted_ = false;
    engine::Routine routine_;
    std::vector<std::string> files_;
    bool failed_ = false;
    std::unordered_set<std::string> unkept_;  // came in vain
    double rest_ = 0;                         // seconds until failed files are asked for again

    engine::Routine run(double rest);
    void finish();
    std::size_t list_files();  // the count of those that go first
};

}  // namespace client
