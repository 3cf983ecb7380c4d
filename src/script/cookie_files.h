// `CookieFiles`: writes the files of saved tables, so that no frame waits for the disk.
//
//     files.save("/home/cookies/settings.cfg", text);    // returns at once
//     files.finish();                                    // waits for that, half a minute at most
//
// What is saved while the disk is busy goes there together, and only files that have changed are
// written. Whatever happens meanwhile, each place holds its old file or the new one. What fails, as
// on a full disk, is logged, and tried again with the next save and by `finish`. Main thread.
#pragma once

#include <string>

#include "engine/threads/worker_pool.h"

namespace client::CookieManagerSpace {

class CookieFiles {
public:
    CookieFiles();
    ~CookieFiles();  // finishes

    void save(std::string place, std::string text);
    void finish();

private:
    struct Saved {
        std::string place, text;
    };
    engine::WorkerPool<Saved> pool_;

    void work(int worker);
};

}  // namespace client::CookieManagerSpace
