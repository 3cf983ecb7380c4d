// `CookieFiles`: writes the files of saved tables, so that no frame waits for the disk.
//
//     files.save("/home/cookies/settings.cfg", text);    // returns at once
//     files.finish();                                    // waits for that, half a minute at most
//
// What is saved while the disk is busy goes there together, and only files that have changed are
// written. Whatever happens meanwhile, each place holds its old file or the new one. What fails, as
// on a full disk, is logged, and tried again with the next save and by `finish`. Main thread.
#pragma once

#include <map>
#include <mutex>
#include <optional>
#include <string>

#include "core/data/bytes.h"
#include "engine/threads/worker_pool.h"

namespace client::CookieManagerSpace {

class CookieFiles {
public:
    CookieFiles();
    ~CookieFiles();  // finishes

    void save(std::string place, std::string text);
    void finish();
    // What has failed for that place, and so is newer than its file.
    std::optional<Bytes> failed(const std::string& place) const;

private:
    struct Saved {
        std::string place, text;
    };
    mutable std::mutex lock_;
    std::map<std::string, Bytes> failed_;  // by their places; only the worker changes them
    engine::WorkerPool<Saved> pool_;

    void work(int worker);
};

}  // namespace client::CookieManagerSpace
