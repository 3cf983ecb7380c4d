/*
 * Opens a bundle from a plain file where there is one, and from bytes in memory otherwise. When
 * the downloaded copy fails to open and proves damaged, it is dropped and the next copy gets one
 * try. The asynchronous way leaves that second step to its caller.
 */
#include "resources/loading/open_bundle.h"

#include "core/data/data_encrypt.h"
#include "core/files/file_helper_ex.h"
#include "core/files/file_name.h"
#include "core/files/files.h"
#include "core/util/util.h"
#include "engine/content/bundle.h"
#include "resources/store/res_service.h"

namespace client {
namespace {

// What lies inside an installed package is no file that the engine could open.
bool is_file(ResLoadInfo& where) {
    return where.CanLoadWithPath() && file_exists(where.GetPathForRead());
}

// Content knows other bundles by the names of their files, also where there is no file, or one
// under another name.
std::string bundle_name(const ResLoadInfo& where) { return std::string(file_name(where.name())); }

// Changes the bytes in place and returns them by reference, so that open_bundle_async can move
// them out instead of copying them.
std::optional<Bytes>& content(ResLoadInfo& where) {
    std::optional<Bytes>& bytes = where.GetData();
    if (bytes) DataEncrypt::LoadEncryptBufferFromMemory(*bytes);
    return bytes;
}

engine::Bundle* open_bytes(const std::optional<Bytes>& bytes, const std::string& path) {
    return bytes ? engine::Bundle::open(*bytes, std::string(file_name(path))) : nullptr;
}

engine::Bundle* open_this_copy(ResLoadInfo& where) {
    if (!where.Exist()) return nullptr;
    if (is_file(where)) return engine::Bundle::open(where.GetPathForRead(), bundle_name(where));
    const std::optional<Bytes>& bytes = content(where);
    return bytes ? engine::Bundle::open(*bytes, bundle_name(where)) : nullptr;
}

}  // namespace

engine::Bundle* open_bundle(ResLoadInfo& where) {
    engine::Bundle* const bundle = open_this_copy(where);
    // Without a dropped copy there is nothing new to try, and the null is returned. Otherwise
    // `where` describes the next copy by now.
    return bundle || !drop_damaged_copy(where) ? bundle : open_this_copy(where);
}

engine::Bundle* open_bundle(const std::string& path) {
    if (auto* const bundle = open_bytes(FileHelperEx::ReadAllBytes(path), path)) return bundle;
    if (!ResService::Instance().drop_if_damaged(path)) return nullptr;
    // With the download dropped, only the copy inside the package is left, so it is read from
    // there directly.
    return open_bytes(FileHelperEx::ReadAllBytesInStreamingAsset(path), path);
}

engine::Bundle* open_bundle_at(const std::string& place) {
    const std::string& package = Util::m_android_loadfromfile_path;
    if (file_exists(place) || !place.starts_with(package)) return engine::Bundle::open(place);
    // What follows the prefix is the path inside the package: with the prefix "P/",
    // "P/ui/a.kessab" is read as "ui/a.kessab".
    const std::string path = place.substr(package.size());
    return open_bytes(FileHelperEx::ReadAllBytesInStreamingAsset(path), path);
}

bool drop_damaged_copy(ResLoadInfo& where) {
    ResService& service = ResService::Instance();
    // Only a copy with the status READ_PERSISTENTDATA can be dropped; for others `where` stays
    // unchanged.
    if (where.status() != READ_PERSISTENTDATA || !service.drop_if_damaged(where.name())) {
        return false;
    }
    where = service.GetResLoadInfo(where.name());
    return true;
}

std::shared_ptr<engine::BundleOpening> open_bundle_async(ResLoadInfo& where) {
    if (!where.Exist()) return nullptr;
    if (is_file(where))
        return engine::Bundle::open_async(where.GetPathForRead(), bundle_name(where));
    std::optional<Bytes>& bytes = content(where);
    if (!bytes) return nullptr;
    // The bytes are given away here, so another try needs the fresh `where` that drop_damaged_copy
    // fills in.
    return engine::Bundle::open_async(std::move(*bytes), bundle_name(where));
}

}  // namespace client
