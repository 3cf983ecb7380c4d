#include "resources/update/zip_loader.h"

#include <system_error>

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

struct Resource {
    std::string path;
    int version;
    std::optional<std::string> md5;  // none when there is nothing to check it against
};

std::string_view name_of(UnzipResult result) {
    constexpr std::string_view kNames[] = {"Waiting",     "Success",       "UnzipError",
                                           "ResMd5Error", "ResWriteError", "UserCancel"};
    return kNames[static_cast<int>(result)];
}

// Passes the content through `room` into its place if it is what it should be.
UnzipResult put(const ByteReader& content, const Resource& resource,
                std::span<std::uint8_t> room) try {
    const std::string place = Util::GetWritablePath(resource.path);
    if (!FileHelperEx::CreateParentDirectory(place)) return UnzipResult::ResWriteError;
    NewFile file(place);
    Md5 digest;
    while (const std::size_t length = content(room)) {
        digest.add(room.first(length));
        file.write(room.first(length));
    }
    const std::string md5 = digest.digits();
    if (resource.md5 && md5 != *resource.md5) {
        VLog::Log("[keypath] ZipLoader res_md5_error\tres[{0}]\tres_md5[{1}]\tremote_md5[{2}]",
                  resource.path, md5, *resource.md5);
        return UnzipResult::ResMd5Error;
    }
    file.put_in_place();
    return ResService::Instance().UpdateRes(resource.path, resource.version, md5)
               ? UnzipResult::Success
               : UnzipResult::ResWriteError;
} catch (const std::system_error& error) {
    VLog::LogError("ZipLoader can't write: {0}", error.what());
    return UnzipResult::ResWriteError;
}

}  // namespace

int ZipLoader::UnzipFile(std::vector<std::string> fileList, Callback callback,
                         std::optional<int> version) {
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
        request->Result = unzip(*request);
        VLog::Log("[keypath] ZipLoader unzip_finish\tresult[{0}]", name_of(request->Result));
        pool_.finish(std::move(*request));
    }
}

UnzipResult ZipLoader::unzip(const UnzipRequest& request) {
    _currentUnzippedByte = 0;
    UnzipResult result = UnzipResult::Success;
    for (const std::string& name : request.FileList) {
        const std::string archive = Util::GetWritablePath(name);
        try {
            refuse_parent_segments(name);
            unzip(archive, request, result);
        } catch (const std::exception& error) {
            VLog::Log("[keypath]\tZipLoader unzip_error\tzip_file[{0}]\terror[{1}]", archive,
                      error.what());
            return UnzipResult::UnzipError;
        }
        if (result == UnzipResult::UserCancel) break;
    }
    return result;
}

void ZipLoader::unzip(const std::string& archive, const UnzipRequest& request,
                      UnzipResult& result) {
    const ResService& service = ResService::Instance();
    const ZipArchive zip(archive);
    Bytes room(1 << 20);
    for (const ZipArchive::Entry& entry : zip.entries()) {
        if (request.Id < stopped_before_ || !pool_.running()) {
            VLog::Log("[keypath]\tZipLoader user_cancel");
            result = UnzipResult::UserCancel;
            return;
        }
        if (entry.is_folder()) continue;

        Resource resource{.path = Util::NormalizePath(entry.name), .version = 0, .md5 = {}};
        resource.version =
            request.version ? *request.version : service.GetRemoteResVersion(resource.path);
        if (!service.CheckIsNeedUpdate(resource.path, resource.version)) {
            VLog::Log("[keypath] ZipLoader res_not_need_update\t[{0}]", resource.path);
            continue;
        }
        if (!request.version && WWWDownloader2::BCheckMd5) {
            resource.md5 = in_lower_case(service.GetRemoteResMd5(resource.path));
        }
        const UnzipResult outcome = put(zip.open(entry), resource, room);
        if (outcome == UnzipResult::Success) {
            _currentUnzippedByte += static_cast<std::int64_t>(entry.packed_size);
            continue;
        }
        result = outcome;
        if (outcome == UnzipResult::ResWriteError) {
            VLog::Log("[keypath]\tZipLoader res_write_error\tres[{0}]", resource.path);
            return;
        }
    }
}

}  // namespace client
