/*
 * Finds the script packages, copies the installed ones to where they can be read, and answers
 * script requests from them. `Init` collects names and points the script manager here; `LoadPak`
 * then reads the keys, adds the downloaded names and parses the packages in order until one fails.
 * For each, `newest` picks the file, `copy_package` refreshes an installed copy, and `parse`
 * checks and opens it. `packages_` serves the scripts, while `in_memory_` is a separate store for
 * streams given to `ParsePackageFile`.
 */
#include "script/lua_loader.h"

#include <iconv.h>

#include <algorithm>
#include <cstring>
#include <filesystem>

#include "core/data/release_signature.h"
#include "core/files/file_helper_ex.h"
#include "core/files/files.h"
#include "core/host.h"
#include "core/settings/client_info.h"
#include "core/util/util.h"
#include "engine/reset.h"
#include "native/package_format.h"
#include "script/lua_binder.h"

namespace client {
namespace fs = std::filesystem;

namespace {

constexpr std::string_view kPackage = ".pak";
constexpr std::string_view kFolder = "scriptspak", kCopies = "scriptspak_source";

std::string package_path(std::string_view folder, const std::string& name) {
    return std::string(folder) + "/" + Util::kPlatform + "/" + name;
}

// Sorted, since the order decides which package wins.
std::vector<std::string> sorted(std::vector<std::string> names) {
    std::sort(names.begin(), names.end());
    return names;
}

std::vector<std::string> names_in_folder(const std::string& directory) {
    std::vector<std::string> names;
    // With an error code, a folder that isn't there gives an empty list instead of an exception.
    std::error_code missing;
    for (const auto& entry :
         fs::directory_iterator(host().streaming_assets_path() + "/" + directory, missing)) {
        names.push_back(entry.path().filename());
    }
    return sorted(std::move(names));
}

bool copy_packaged(const std::string& source, const std::string& destination) {
    const std::optional<Bytes> bytes = FileHelperEx::ReadAllBytesInStreamingAsset(source);
    return bytes && FileHelperEx::WriteAllBytes(destination, *bytes);
}

std::string newest_copy(const std::string& path) {
    const std::string writable = Util::GetWritablePath(path);
    if (file_exists(writable)) return writable;
    // `path` must start with `/scriptspak`: those 11 characters are replaced, so
    // `/scriptspak/x/a.pak` becomes `scriptspak_source/x/a.pak` in the writable folder.
    return Util::GetWritablePath(std::string(kCopies) + path.substr(1 + kFolder.size()));
}

std::string copy_of(const std::string& name) {
    return Util::GetWritablePath(package_path(kCopies, name));
}

std::string newest(const std::string& name) {
    return LuaLoader::GetFilePathWithVersion("/" + package_path(kFolder, name));
}

// By content: authors pack a game anew without giving it another number.
bool is_as_installed(const std::string& name) try {
    // An asset that isn't there is an empty optional, which never equals a copy. An exception
    // counts as different too, so the copy is made anew.
    return FileHelperEx::ReadAllBytesInStreamingAsset(package_path(kFolder, name)) ==
           read_file(copy_of(name));
} catch (const std::exception&) {
    return false;
}

bool copy_package(const std::string& name) {
    // A good copy needs no other, for which a full disk has no room.
    return is_as_installed(name) ||
           LuaLoader::ExportResourceFile(package_path(kFolder, name), package_path(kCopies, name));
}

// The path in the encoding that some phones' file names are in; empty when it has none.
std::string in_gbk(std::string path) {
    const iconv_t converter = iconv_open("GBK", "UTF-8");
    if (converter == reinterpret_cast<iconv_t>(-1)) return {};
    std::string converted(path.size() * 2, '\0');
    char *from = path.data(), *to = converted.data();
    std::size_t from_left = path.size(), to_left = converted.size();
    const bool failed =
        iconv(converter, &from, &from_left, &to, &to_left) == static_cast<std::size_t>(-1);
    iconv_close(converter);
    // `to_left` counts the unused bytes, so this cuts the text to what was written. A character
    // that GBK lacks makes the conversion fail and gives an empty text.
    converted.resize(failed ? 0 : converted.size() - to_left);
    return converted;
}

// The installed package vouches for its scripts, whose copy has just been compared with it; the
// studio's signature does for those that came later.
bool may_be_read(const std::string& file, const std::string& name) try {
    if (release_key.empty() || file == copy_of(name)) return true;
    return may_run_script(read_file(file), "/" + package_path(kFolder, name));
} catch (const std::exception&) {
    return false;
}

// The newest, and the one that the installed packages are under until an update replaces them.
std::vector<std::string> read_keys() {
    const std::string& path = CommonProxy::lua_key_path;
    // One empty key rather than none, since `parse_with_a_key` tries the file once for each key
    // and would otherwise never open it.
    if (path.empty()) return {""};
    return {FileHelperEx::ReadAllText(path), FileHelperEx::ReadAllTextInStreamingAsset(path)};
}

// Empty when no package holds the script.
ScriptText read_script(native::ScriptPackages* packages, const std::string& path) {
    ScriptText script;
    std::uint8_t* buffer;
    native::GetFileBuff(packages, path.c_str(), &buffer, &script.length);
    script.buffer.reset(buffer);
    return script;
}

}  // namespace

decltype(LuaLoader::GetPakFiles) LuaLoader::GetPakFiles = names_in_folder;
decltype(LuaLoader::ExportResourceFile) LuaLoader::ExportResourceFile = copy_packaged;
// `load_package` compares the result with `copy_of` as text, so a replacement must return that
// same path for an installed copy, or the copy isn't refreshed before reading.
decltype(LuaLoader::GetFilePathWithVersion) LuaLoader::GetFilePathWithVersion = newest_copy;
decltype(LuaLoader::check_downloaded) LuaLoader::check_downloaded;
static const engine::Reset reset{LuaLoader::GetPakFiles, LuaLoader::ExportResourceFile,
                                 LuaLoader::GetFilePathWithVersion, LuaLoader::check_downloaded};

LuaLoader::LuaLoader() = default;
LuaLoader::~LuaLoader() = default;

void LuaLoader::Init() {
    VLog::Log("LuaLoader Init");
    Singleton<LuaScriptMgr>::CreateInstance();
    for (const std::string& name : GetPakFiles(package_path(kFolder, ""))) {
        if (name.find(kPackage) != std::string::npos) pak_files_.push_back(name);
    }
    packages_.reset(native::PackageAnalyserNew());
    // From here the manager's requests go to `GetFileBuff`, which finds nothing until `LoadPak`
    // has parsed the packages.
    LuaScriptMgr::LuaPath = &Util::LuaPath;
    LuaScriptMgr::LuaGetBuf = [](const std::string& path) { return Instance().GetFileBuff(path); };
}

void LuaLoader::ReInitPakFiles() {
    VLog::Log("Lualoader ReInitPakFiles");
    std::vector<std::string> names;
    std::error_code missing;
    for (const auto& entry : fs::recursive_directory_iterator(
             Util::GetWritablePath(package_path(kFolder, "")), missing)) {
        if (entry.path().extension() == kPackage) names.push_back(entry.path().filename());
    }
    for (const std::string& name : sorted(std::move(names))) {
        // In this login mode a downloaded name with `config.pak` isn't added; one that came with
        // the installed list stays.
        if (ClientInfo::LoginMode == 6 && name.find("config.pak") != std::string::npos) continue;
        // Names known already keep their place, so new ones follow the installed ones and a second
        // call adds nothing twice.
        if (std::find(pak_files_.begin(), pak_files_.end(), name) == pak_files_.end()) {
            pak_files_.push_back(name);
        }
    }
}

bool LuaLoader::ReloadPak() {
    VLog::Log("LuaLoader Reload Pak");
    ClearLuaPak();
    return LoadPak();
}

bool LuaLoader::LoadPak() {
    // Set whatever the outcome: from now on `IsFileExist` asks the reader instead of answering
    // false.
    loaded_ = true;
    keys_ = read_keys();
    ReInitPakFiles();
    return load_packages(false);
}

// Uses the names and keys of the last `LoadPak`, so it needs one before it. Each package falls
// back to its installed copy when the newest can't be read.
bool LuaLoader::reload_with_installed() {
    ClearLuaPak();
    return load_packages(true);
}

bool LuaLoader::load_packages(bool or_installed) {
    lacks_room_ = false;
    // Stops at the first package that fails: those before it stay parsed, those after it aren't
    // tried, and `unread_package_` names it.
    const auto unread = std::ranges::find_if_not(pak_files_, [&](const std::string& name) {
        return load_package(name, newest(name)) ||
               (or_installed && load_package(name, copy_of(name)));
    });
    const bool all = unread == pak_files_.end();
    unread_package_ = all ? "" : "/" + package_path(kFolder, *unread);
    return all;
}

bool LuaLoader::load_package(const std::string& name, const std::string& path) {
    const std::string relative = "/" + package_path(kFolder, name);
    VLog::Log("Load pak pakPath2[{0}] wholePakPath2[{1}]", relative, path);

    // Only the installed copy is compared and renewed; a downloaded file is taken as it is. When
    // the copying fails, the `&&` below skips parsing, so a stale copy isn't used.
    lacks_room_ = path == copy_of(name) && !copy_package(name);
    if (!lacks_room_ && parse(path, name)) return true;

    VLog::Log("Rread path {0}", path);
    VLog::LogError("/scriptspak/{0}/{1} Reaad Failed !!\n{2}", Util::kPlatform, name,
                   LuaScriptMgr::GetErrorFunc(1));
    return false;
}

bool LuaLoader::parse(const std::string& path, const std::string& name) {
    if (path.empty()) return false;
    if (!may_be_read(path, name)) {
        VLog::LogError("the studio didn't release the scripts in {0}", path);
        return false;
    }
    if (parse_with_a_key(path)) return true;
    const std::string other = in_gbk(path);
    // The other spelling names a different file, so it's checked by itself. A path in plain ASCII
    // converts to itself and isn't tried twice.
    return !other.empty() && other != path && may_be_read(other, name) && parse_with_a_key(other);
}

bool LuaLoader::parse_with_a_key(const std::string& path) {
    return std::ranges::any_of(keys_, [&](const std::string& key) {
        // An empty key leaves the seed that was set last. The first key that opens the file ends
        // the search.
        if (!key.empty()) native::SetEncryptSeed(packages_.get(), key.c_str());
        return native::ParsePackageFile(packages_.get(), path.c_str());
    });
}

void LuaLoader::ClearLuaPak() { native::ClearLuaPak(packages_.get()); }

bool LuaLoader::IsFileExist(const std::string& file_path) const {
    return loaded_ && native::IsFileExist(packages_.get(), file_path.c_str());
}

ScriptText LuaLoader::GetFileBuff(const std::string& file_path) {
    ScriptText script = read_script(packages_.get(), file_path);
    if (script) return script;
    VLog::LogError("Read script failed {0}", file_path);
    // A script that the packages list but can't deliver points to damaged data; an unknown name is
    // only logged.
    if (IsFileExist(file_path)) distrust_packages();
    return script;
}

// The reader doesn't tell which package a script is from.
void LuaLoader::distrust_packages() const {
    if (!check_downloaded) return;
    for (const std::string& name : pak_files_) {
        check_downloaded("/" + package_path(kFolder, name));
    }
}

void LuaLoader::ExportLuaPak(const std::string& pak_path) {
    if (!pak_path.empty()) {
        if (FileHelperEx::ReadAllBytesInStreamingAsset(pak_path)) {
            FileHelperEx::ExportFile(pak_path, false);
        }
        return;
    }
    VLog::Log("ExportLuaPak count {0}", pak_files_.size());
    for (const std::string& name : pak_files_) {
        VLog::Log("ExportLuaPak file {0}", name);
        copy_package(name);
    }
}

void LuaLoader::RegisterAll() { LuaBinder::RegisterAll(); }

void LuaLoader::FrameRegister() { LuaBinder::FrameRegister(); }

bool LuaLoader::ParsePackageFile(std::optional<Bytes> stream) {
    if (!stream) return false;
    if (stream->empty()) {
        VLog::Log("Can't find lua data");
        return false;
    }
    native::PackageHeader header{};
    // A stream shorter than the header leaves the remaining fields zero, instead of being read
    // past its end.
    std::memcpy(&header, stream->data(), std::min(stream->size(), sizeof header));
    if (header.fourcc != native::PackageHeader::kFourcc) {
        VLog::Log("Lua Pak File Format Error!");
        return false;
    }
    if (header.version != native::PackageHeader::kVersion) {
        VLog::Log("Lua Pak File Update!");
        return false;
    }
    // Made at the first stream and kept, so later streams are parsed into the same store.
    if (!in_memory_) in_memory_.reset(native::PackageAnalyserNew());
    const bool read =
        native::ParsePackageFile2(in_memory_.get(), reinterpret_cast<const char*>(stream->data()),
                                  static_cast<std::int32_t>(stream->size()));
    if (read) ++parsed_;
    return read;
}

std::optional<Bytes> LuaLoader::GetParsedFile(const std::string& file_path) {
    // Looks only into the streams, not into `packages_`; the bytes returned are the caller's own
    // copy.
    if (!in_memory_) return std::nullopt;
    const ScriptText script = read_script(in_memory_.get(), file_path);
    if (!script) return std::nullopt;
    const auto bytes = as_bytes(script.text());
    return Bytes(bytes.begin(), bytes.end());
}

}  // namespace client
