/*
 * Unpacks archives on a worker thread and hands their files to the resource service in groups.
 * `UnzipFile` queues a request, `work` runs an `Unpacking` for it, and `Update` calls the callback
 * on its own caller's thread. An `Unpacking` counts the copies of each path, then goes through the
 * archives in order, writes each wanted file beside its place and lets `take_in` pass on the
 * group. Cancelling and unreadable archives travel as exceptions up to `run`, which still hands
 * over what has been written.
 */
#include "resources/update/zip_loader.h"

#include <algorithm>
#include <system_error>
#include <unordered_map>
#include <utility>

#include "core/data/md5.h"
#include "core/files/file_helper_ex.h"
#include "core/files/files.h"
#include "core/files/zip_archive.h"
#include "core/text/text.h"
#include "core/util/util.h"
#include "net/http/http_accessor.h"
#include "resources/store/res_service.h"

namespace client {
namespace {

// So many files, or bytes, go into their places together.
constexpr std::size_t kGroupFiles = 500;
// Whichever limit is reached first ends a group: the 500th file, or the one that brings the sum to
// 32 MiB.
constexpr std::int64_t kGroupBytes = 32 << 20;

std::string_view name_of(UnzipResult result) {
    // In the order of `UnzipResult`, whose value is the index; a new result needs its name at the
    // same position.
    constexpr std::string_view kNames[] = {"Waiting",     "Success",       "UnzipError",
                                           "ResMd5Error", "ResWriteError", "UserCancel"};
    return kNames[static_cast<int>(result)];
}

// Not derived from `std::exception`, so the handlers for errors don't take a cancelled request for
// a broken archive.
struct Cancelled {};

}  // namespace

class ZipLoader::Unpacking {
public:
    Unpacking(ZipLoader& loader, const UnzipRequest& request)
        : loader_(loader), request_(request) {}

    UnzipResult run() {
        if (!request_.version && !service_.has_remote_list()) {
            VLog::LogError("Nothing can be unpacked without the server's list");
            return UnzipResult::UnzipError;
        }
        // Declared outside the `try` and set before anything can throw, so the handler below can
        // name the archive that failed.
        std::string archive;
        const auto open = [&archive](const std::string& name) {
            archive = Util::GetWritablePath(name);
            refuse_parent_segments(name);
            return ZipArchive(archive);
        };
        try {
            for (const std::string& name : request_.FileList) {
                try {
                    count_copies(open(name));
                } catch (const std::exception&) {
                    // Without a check, an earlier copy would be taken for the newest.
                    if (!checked_) throw;
                    // The count stays incomplete, but the archives before the broken one are still
                    // unpacked. The second loop opens the broken one again and ends there if it
                    // fails once more.
                    break;
                }
            }
            for (const std::string& name : request_.FileList) unzip(open(name));
        } catch (const Cancelled&) {
            VLog::Log("[keypath]\tZipLoader user_cancel");
            // The files of the open group are complete, so they are kept; a later run needn't
            // unpack them again.
            take_in();
            return UnzipResult::UserCancel;
        } catch (const std::exception& error) {
            VLog::Log("[keypath]\tZipLoader unzip_error\tzip_file[{0}]\terror[{1}]", archive,
                      error.what());
            take_in();
            return UnzipResult::UnzipError;
        }
        return result_;
    }

private:
    ZipLoader& loader_;
    const UnzipRequest& request_;
    ResService& service_ = ResService::Instance();
    // The digests come from the server's list, so a request that brings its own version goes
    // unchecked.
    const bool checked_ = !request_.version && WWWDownloader2::BCheckMd5;
    UnzipResult result_ = UnzipResult::Success;
    Bytes room_ = Bytes(1 << 20);
    std::unordered_map<std::string, int> copies_to_come_;
    std::vector<Arrival> written_;  // beside their places
    std::int64_t written_bytes_ = 0;

    void count_copies(const ZipArchive& zip) {
        for (const auto& entry : zip.entries()) ++copies_to_come_[Util::NormalizePath(entry.name)];
    }

    void unzip(const ZipArchive& zip) {
        for (const ZipArchive::Entry& entry : zip.entries()) {
            // `stopped_before_` is compared with task ids: requests with a lower one are
            // cancelled, at the latest before their next entry, and newer ones go on.
            if (request_.Id < loader_.stopped_before_) throw Cancelled();
            // A failed write ends this archive only. `run` goes on with the next one, and
            // `result_` doesn't return to `Success`.
            if (!entry.is_folder() && !unzip(zip, entry)) break;
        }
        take_in();
    }

    // False when nothing more of this archive is to be written.
    bool unzip(const ZipArchive& zip, const ZipArchive::Entry& entry) {
        Arrival file;
        file.path = Util::NormalizePath(entry.name);
        file.version =
            request_.version ? *request_.version : service_.GetRemoteResVersion(file.path);
        // Counted down before any return, so skipped copies count too. A path in two archives
        // starts at 2: the first copy leaves 1 and isn't the last, the second leaves 0 and is.
        const bool is_last = --copies_to_come_[file.path] <= 0;
        const DataInfo listed{.md5 = checked_ ? service_.GetRemoteResMd5(file.path) : "",
                              .version = file.version};
        if (!service_.CheckIsNeedUpdate(file.path, file.version) &&
            !service_.has_another(file.path, listed)) {
            VLog::Log("[keypath] ZipLoader res_not_need_update\t[{0}]", file.path);
            return true;
        }
        // Without a check only the last copy is used, so earlier ones aren't even read. With one,
        // any copy that matches the digest will do.
        if (!is_last && !checked_) return true;
        if (!service_.can_come(file.path)) return true;

        if (!fits_disk(entry)) return write_failed(file);
        // An entry larger than the listed size can't be the right one, so it isn't read, and the
        // branch below treats it like a wrong digest.
        const bool is_plausible = fits_list(entry, file.path);
        Md5 digest;
        std::int64_t size = 0;
        if (is_plausible) size = read(zip.open(entry), [&](auto piece) { digest.add(piece); });
        file.md5 = digest.digits();
        if (checked_ && (!is_plausible || file.md5 != in_lower_case(listed.md5))) {
            // A wrong copy is no error as long as another is to come.
            if (!is_last) return true;
            VLog::Log("[keypath] ZipLoader res_md5_error\tres[{0}]\tres_md5[{1}]\tremote_md5[{2}]",
                      file.path, file.md5, in_lower_case(listed.md5));
            result_ = UnzipResult::ResMd5Error;
            return true;
        }
        if (!write(zip, entry, size, file)) return write_failed(file);
        // Adds the packed size, not the content's, and only for files that were written.
        loader_._currentUnzippedByte += static_cast<std::int64_t>(entry.packed_size);
        written_bytes_ += size;
        written_.push_back(std::move(file));
        // A further copy has to find this one recorded.
        const bool waits = is_last && written_.size() < kGroupFiles && written_bytes_ < kGroupBytes;
        return waits || take_in();
    }

    static bool fits_disk(const ZipArchive::Entry& entry) {
        return std::cmp_less_equal(entry.size, free_space(Util::GetWritablePath("/")));
    }
    bool fits_list(const ZipArchive::Entry& entry, const std::string& path) const {
        const std::int64_t listed = checked_ ? service_.GetRemoteResSize(path) : 0;
        // A listed size of 0 or less sets no limit; neither does an unchecked request.
        return listed <= 0 || std::cmp_less_equal(entry.size, listed);
    }

    // Gives the content's size. One that is smaller than the room is still in it afterwards.
    std::int64_t read(const ByteSource& content,
                      const std::function<void(std::span<const std::uint8_t>)>& use) {
        std::int64_t size = 0;
        for (;;) {
            // Looked at for every piece, so stopping the pool needn't wait for the end of a large
            // file.
            if (!loader_.pool_.running()) throw Cancelled();
            // Starts again at the front when the room is full. With 1,048,576 bytes of room,
            // content of 300,000 is whole afterwards, while content of 1,500,000 has overwritten
            // its own beginning.
            const auto free =
                std::span(room_).subspan(static_cast<std::size_t>(size) % room_.size());
            const std::size_t length = content(free);
            if (length == 0) return size;
            use(free.first(length));
            size += static_cast<std::int64_t>(length);
        }
    }

    // Only system errors count as a failed write. `Cancelled`, or another error from reading the
    // archive a second time, passes on to `run`.
    bool write(const ZipArchive& zip, const ZipArchive::Entry& entry, std::int64_t size,
               Arrival& file) try {
        file.place = Util::GetWritablePath(file.path);
        if (!FileHelperEx::CreateParentDirectory(file.place)) return false;
        NewFile content(file.place, "unpacked");
        // Small content is still in `room_` from the digest's reading, so nothing may use the room
        // in between. Larger content is unpacked a second time, piece by piece.
        if (size < std::ssize(room_)) {
            content.write(std::span(room_).first(static_cast<std::size_t>(size)));
        } else {
            read(zip.open(entry), [&](auto piece) { content.write(piece); });
        }
        // The file in its place stays untouched until `take_in`; until then the new one lies next
        // to it.
        file.beside = content.leave_beside();
        return true;
    } catch (const std::system_error& error) {
        VLog::LogError("ZipLoader can't write: {0}", error.what());
        return false;
    }

    bool take_in() {
        service_.take_in(written_);
        written_bytes_ = 0;
        // The exchange empties the group, so no file is handed over twice. The search stops at the
        // first file that wasn't taken in, so one failure is logged; an empty group gives true.
        return std::ranges::all_of(std::exchange(written_, {}), [this](const Arrival& file) {
            return file.taken_in || write_failed(file);
        });
    }

    bool write_failed(const Arrival& file) {
        VLog::Log("[keypath]\tZipLoader res_write_error\tres[{0}]", file.path);
        result_ = UnzipResult::ResWriteError;
        return false;
    }
};

ZipLoader::ZipLoader() = default;
ZipLoader::~ZipLoader() = default;

int ZipLoader::UnzipFile(std::vector<std::string> fileList, Callback callback,
                         std::optional<int> version) {
    ResService& service = ResService::Instance();
    // Done before the request is queued, since `run` only looks whether the list is there and
    // otherwise ends with `UnzipError`.
    if (!version && !service.has_remote_list()) service.ReloadRemoteVersionJson();
    const int id = _taskId++;
    pool_.start(1, static_cast<std::size_t>(HttpAccessor::threadStackSize));
    pool_.request({id, std::move(fileList), version, std::move(callback)});
    return id;
}

void ZipLoader::Update() {
    pool_.deliver(1,
                  [](const UnzipRequest& request) { request.UnzipCallbackList(request.Result); });
}

void ZipLoader::work(int worker) {
    while (std::optional<UnzipRequest> request = pool_.next(worker)) {
        VLog::Log("[keypath] ZipLoader unzip_begin");
        // Starts from zero for each request; as the pool has one worker, the number concerns one
        // request at a time.
        _currentUnzippedByte = 0;
        request->Result = Unpacking(*this, *request).run();
        VLog::Log("[keypath] ZipLoader unzip_finish\tresult[{0}]", name_of(request->Result));
        pool_.finish(std::move(*request));
    }
}

}  // namespace client
