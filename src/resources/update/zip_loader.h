// `ZipLoader`: unpacks downloaded archives into the writable folder, on a thread of its own.
//
//     ZipLoader::Instance().UnzipFile({"/pack/a.zip"}, [](UnzipResult result) { ... });
//     ZipLoader::Instance().Update();                    // each frame: at most one result
//
// Entries are resources by their paths. One that the client has already is left out; every other
// has to match the server's list, comes whole into its place or not at all, and is recorded then.
// So an archive that was broken off is unpacked anew with little work. Where several archives hold
// a path, the last one's copy holds, unless the list says which is the right one. Nothing is
// unpacked that is longer than its list says, or than the disk has room for.
//
// Requests are worked off one after the other. All calls belong to the main thread.
#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "core/singleton.h"
#include "engine/threads/worker_pool.h"

namespace client {

enum class UnzipResult { Waiting, Success, UnzipError, ResMd5Error, ResWriteError, UserCancel };

class ZipLoader : public Singleton<ZipLoader> {
public:
    ~ZipLoader();

    using Callback = std::function<void(UnzipResult)>;

    // Archives by their paths in the writable folder. With a version, everything in them is of that
    // one, and there is no list to check it against. Otherwise the server's list is read if it
    // isn't there yet, and nothing is unpacked without one. Returns the request's id.
    int UnzipFile(std::vector<std::string> fileList, Callback callback,
                  std::optional<int> version = {});
    void Update();

    // Ends all requests so far before their next entry; `false` takes that back.
    void StopZipFile(bool stopFlag) { stopped_before_ = stopFlag ? _taskId : 0; }
    // How much of the archives the present request has unpacked.
    std::int64_t GetUnzipBytes(int /*id*/) const { return _currentUnzippedByte; }

private:
    friend class Singleton<ZipLoader>;
    ZipLoader();

    struct UnzipRequest {
        int Id;
        std::vector<std::string> FileList;
        std::optional<int> version;
        Callback UnzipCallbackList;
        UnzipResult Result = UnzipResult::Waiting;
    };

    int _taskId = 0;
    std::atomic<int> stopped_before_ = 0;  // the first request that isn't
    std::atomic<std::int64_t> _currentUnzippedByte = 0;
    engine::WorkerPool<UnzipRequest> pool_{"unzip", [this](int worker) { work(worker); },
                                           std::nullopt};

    class Unpacking;  // of one request

    void work(int worker);
};

}  // namespace client
