/*
 * Turns a resource's relative path into the places where it can lie, by joining a root that
 * `Initpath` has fetched from the host with the normalised path. Lookups for reading take the
 * writable copy if that file exists, and otherwise go to the package. Most package paths first
 * pass through `HandlePath`, which loads a remapped package's map on first use and swaps the path
 * for the stored one. The rest builds download addresses, flattens bundle paths and restores them,
 * and derives the text key.
 */
#include <algorithm>
#include <cstring>
#include <filesystem>
#include <stdexcept>

#include "core/data/data_encrypt.h"
#include "core/data/json_helper.h"
#include "core/files/files.h"
#include "core/host.h"
#include "core/settings/client_info.h"
#include "core/util/util.h"

namespace client {
namespace {

constexpr std::string_view kFileAddress = "file:///";

// The map is a packaged file whose name is the MD5 of the package's name, so a package that was
// renamed no longer finds its map. The flag is set before anything can fail: `HandlePath` runs for
// nearly every package path, and would otherwise repeat a vain search and its log line each time.
void load_path_map() {
    Util::isCheckConfuse = true;
    const std::string package = host().package_name();
    const std::string name = CommonProxy::MD5Buffer(as_bytes(package));
    const std::optional<Bytes> map = host().find_packaged(name);
    if (!map) {
        VLog::Log(
            "提示：找不到对应的混淆资源映射文件，如果这是一个混淆包，请检查包名是否被改了,"
            "当前用于计算MD5值的包名为 {0}",
            package);
        return;
    }
    // Set before the parsing. If that throws, the map stays unset, and `HandlePath`, which needs
    // both the flag and the map, gives paths back unchanged.
    Util::isConfuse = true;
    try {
        Util::resConfuseDirMap =
            JsonHelper::ToObject<std::unordered_map<std::string, std::string>>(as_text(*map));
    } catch (const std::exception& error) {
        VLog::LogError("Load resource path map {0} error: {1}", name, error.what());
    }
}

}  // namespace

const engine::Reset Util::reset_{m_persistent_data_path,
                                 m_streaming_assets_path,
                                 m_android_loadfromfile_path,
                                 m_temporary_cache_path,
                                 m_lua_script_path,
                                 m_Platform,
                                 resConfuseDirMap,
                                 isConfuse,
                                 isCheckConfuse,
                                 DelayUnloadFrameConnt};

void Util::Initpath() {
    set_m_data_path(host().data_path());
    m_persistent_data_path = host().persistent_data_path();
    m_streaming_assets_path = host().streaming_assets_path();
    // Reads the data path stored above, so it has to come after it. A data path "/x/base.apk"
    // gives "/x/base.apk!assets", to which the normalised path is added.
    m_android_loadfromfile_path = m_data_path() + "!assets";
    m_temporary_cache_path = host().temporary_cache_path();
}

std::string Util::GetWritablePath(std::string_view url) {
    return m_persistent_data_path + NormalizePath(url);
}

std::string Util::GetReadOnlyPath(std::string_view url) {
    const StoredPath stored = HandlePath(url);
    std::string place = m_streaming_assets_path + NormalizePath(stored.path);
    // Inside an installed package there are no files that could be looked for.
    std::error_code none;
    // The check only helps with diagnosis: the place is returned either way. It is made for
    // remapped paths alone, and only where the root is a real folder. The overload with an error
    // code gives false for a root that isn't one, where the other could throw.
    if (stored.isNewPath && std::filesystem::is_directory(m_streaming_assets_path, none) &&
        !file_exists(place)) {
        VLog::LogError("找不到混淆后的资源路径 {0}，原路径为 {1}", stored.path, url);
    }
    return place;
}

std::string Util::GetReadOnlyPathForLoadFromFile(std::string_view url) {
    return m_android_loadfromfile_path + NormalizePath(HandlePath(url).path);
}

// Doesn't go through `HandlePath`: the path is taken as it is stored in the package.
std::string Util::GetReadOnlyConfuseJsonPath(std::string_view url) {
    return m_streaming_assets_path + NormalizePath(url);
}

// Asks the host each time instead of using `m_temporary_cache_path`, so it doesn't depend on
// `Initpath`.
std::string Util::GetCachePath(std::string_view url) {
    return host().temporary_cache_path() + NormalizePath(url);
}

// Writable copies lie under the original path. Only the fallback is remapped, so `url` must be the
// original one here.
std::string Util::GetReadablePath(std::string_view url) {
    std::string writable = GetWritablePath(url);
    return file_exists(writable) ? writable : GetReadOnlyPath(url);
}

std::string Util::GetReadablePathForLoadFromFile(std::string_view url) {
    std::string writable = GetWritablePath(url);
    return file_exists(writable) ? writable : GetReadOnlyPathForLoadFromFile(url);
}

std::string Util::GetDownWritablePath(std::string_view url) {
    return std::string(kFileAddress) + GetWritablePath(url);
}

std::string Util::GetDownReadOnlyPath(std::string_view url) { return GetReadOnlyPath(url); }

std::string Util::GetDownStreamPath(std::string_view url) {
    return file_exists(GetWritablePath(url)) ? GetDownWritablePath(url) : GetDownReadOnlyPath(url);
}

// The version passed in is ignored. With a remote version of 7 the address ends in "?v=7", so that
// a cache on the way sees a new address after each update; with `bOpenUrlRewrite` the number is
// also in a folder, "/mobileclient_version_7".
std::string Util::GetHTTPDownloadPath(std::string_view url, int, bool useBakUrl) {
    const std::string number = std::to_string(ClientInfo::remoteResVersion);
    std::string address = useBakUrl ? ClientInfo::resRootBak : ClientInfo::resRoot;
    if (ClientInfo::bOpenUrlRewrite) address += "/mobileclient_version_" + number;
    return address + "/" + NormalizePath(url) + "?v=" + number;
}

std::string Util::GetAssetPath(std::string_view resName) {
    std::string path = "/assetbundle/";
    return path.append(kPlatform).append("/").append(resName);
}

std::string Util::GetBranchPath(std::string_view path) {
    if (path.find("/map/") != path.npos) return std::string(path);
    std::string rest = with_single_slashes(path);
    std::string prefix;
    if (const std::size_t platform = rest.find(kPlatform); platform != rest.npos) {
        prefix = rest.substr(0, platform + std::strlen(kPlatform) + 1);
        // `at` needn't move on after a removal, since the text that follows slides into its place.
        for (std::size_t at = 0; (at = rest.find(prefix, at)) != rest.npos;) {
            rest.erase(at, prefix.size());
        }
    } else if (rest.starts_with('/')) {
        // The leading "/" is set aside, or it would count as the first one below and the first
        // folder would be joined too: "/ui/a/b" becomes "/ui/a@b".
        prefix = "/";
        rest.erase(0, 1);
    }

    if (const std::size_t first = rest.find('/'); first != rest.npos) {
        std::replace(rest.begin() + static_cast<std::ptrdiff_t>(first) + 1, rest.end(), '/', '@');
    }
    return prefix + rest;
}

// Undoes `GetBranchPath` only for names that have no "@" of their own, since each one becomes "/".
std::string Util::RecoverBranchPath(std::string_view path) {
    std::string out(path);
    if (path.find("/map/") == path.npos) std::replace(out.begin(), out.end(), '@', '/');
    return out;
}

std::string Util::GetPlatForm() { return m_Platform.empty() ? std::string(kPlatform) : m_Platform; }

const std::string& Util::GetLuaScriptPath() {
    if (m_lua_script_path.empty()) {
        throw std::runtime_error(
            "load lua script failed, pls check your lua script path in platform.lua");
    }
    return m_lua_script_path;
}

Util::StoredPath Util::HandlePath(std::string_view originalPath) {
    // Both must be unset for a new search, which is why scripts reset the two together.
    if (!isCheckConfuse && !resConfuseDirMap) load_path_map();
    if (isConfuse && resConfuseDirMap) {
        // Keys of the map have forward slashes and no leading one, so "/ui/a.kessab" is looked up
        // as "ui/a.kessab". Only this copy is changed: without a match the caller gets its own
        // spelling back. An entry that leads to the very same path doesn't count as new.
        std::string key(originalPath);
        std::replace(key.begin(), key.end(), '\\', '/');
        if (key.starts_with('/')) key.erase(0, 1);
        const auto found = resConfuseDirMap->find(key);
        if (found != resConfuseDirMap->end() && found->second != originalPath) {
            return {found->second, true};
        }
    }
    return {std::string(originalPath), false};
}

// Takes the package's name straight from the host, so it needs no `Initpath`.
void Util::InitEncryptKey() {
    TextEncrypt::Key = DataEncrypt::HashString(0, host().package_name());
}

}  // namespace client
