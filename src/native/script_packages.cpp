/*
 * Opens script packages from files or memory and hands out single scripts by path. Adding a
 * package reads and checks its whole index, but leaves the scripts themselves enciphered in the
 * stream; each request then reads, deciphers and inflates one anew. The scripts of all packages
 * share one table, in which a later package replaces those of the same path. Each entry holds a
 * share of its package, which keeps the stream open.
 */
#include "native/script_packages.h"

#include <cstring>
#include <fstream>
#include <functional>
#include <limits>
#include <memory>
#include <optional>
#include <span>
#include <sstream>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "native/block_cipher.h"
#include "native/deflate.h"
#include "native/package_format.h"
#include "native/seed.h"

namespace native {
namespace {

using Bytes = std::vector<std::uint8_t>;

// An open package. It closes when its last script is replaced or forgotten.
struct Package {
    // Reading moves the stream's position even in a const package, so two threads mustn't read
    // from one at the same time.
    std::unique_ptr<std::istream> bytes;
    std::uint32_t seed;
    std::uint64_t size;

    bool read(std::uint64_t at, void* out, std::size_t length) const {
        // A read that failed leaves its flags set, and the seek would then do nothing.
        bytes->clear();
        bytes->seekg(static_cast<std::streamoff>(at));
        return length == 0 ||
               bytes->read(static_cast<char*>(out), static_cast<std::streamsize>(length)).good();
    }
};

struct Script {
    std::shared_ptr<const Package> package;
    std::uint64_t start;
    std::uint32_t length;
    std::uint32_t plain_length;
};

// Lets the table be searched with a string_view, without making a string for it.
struct TextHash : std::hash<std::string_view> {
    using is_transparent = void;
};
using Scripts = std::unordered_map<std::string, Script, TextHash, std::equal_to<>>;

// Makes "/ui/main.lua" and "ui/main.lua" the same script. Only one slash is taken off.
std::string_view without_root(std::string_view path) {
    return path.starts_with('/') ? path.substr(1) : path;
}

// Whether data of a stored length can have that plain length: a deflated byte stands for 1032 at
// most. Refuses the sizes of damaged packages before memory is asked for.
bool plausible(std::uint32_t stored, std::uint32_t plain) {
    // The upper bounds keep lengths within the int32 that callers get. The division rounds down,
    // so 10 stored bytes pass with up to 11351 plain ones and fail with 11352.
    return stored <= std::numeric_limits<std::int32_t>::max() &&
           plain <= std::numeric_limits<std::int32_t>::max() && plain / 1032 <= stored;
}

// Deciphers `stored` in place and inflates it to exactly the length of `plain`.
bool open_sealed(std::span<std::uint8_t> stored, std::uint32_t seed,
                 std::span<std::uint8_t> plain) {
    decipher(stored, seed);
    return inflated_length(stored, plain) == plain.size();
}

// Takes the parts of a plain index, never more than it has.
class IndexCursor {
public:
    explicit IndexCursor(std::span<const std::uint8_t> index) : left_(index) {}

    template <typename Record>
    bool take(Record& record) {
        if (left_.size() < sizeof record) return false;
        // Copied, because paths of any length stand between the records and may leave them
        // unaligned.
        std::memcpy(&record, left_.data(), sizeof record);
        left_ = left_.subspan(sizeof record);
        return true;
    }

    bool take(std::string_view& text, std::size_t length) {
        if (left_.size() < length) return false;
        text = {reinterpret_cast<const char*>(left_.data()), length};
        left_ = left_.subspan(length);
        return true;
    }

private:
    std::span<const std::uint8_t> left_;
};

std::optional<Scripts> read_index(const std::shared_ptr<const Package>& package) {
    PackageHeader header;
    // The size is compared first, since the subtraction further down would wrap for a file shorter
    // than its header.
    if (package->size < sizeof header || !package->read(0, &header, sizeof header) ||
        header.fourcc != PackageHeader::kFourcc || header.version != PackageHeader::kVersion ||
        header.header_length > package->size - sizeof header ||
        !plausible(header.header_length, header.header_length_orient)) {
        return std::nullopt;
    }
    Bytes stored(header.header_length);
    Bytes index(header.header_length_orient);
    if (!package->read(sizeof header, stored.data(), stored.size()) ||
        !open_sealed(stored, package->seed, index)) {
        return std::nullopt;
    }
    // An index of 100 bytes after the 20 of the header puts the data area at 120; entries count
    // from there.
    const std::uint64_t data_start = sizeof header + header.header_length;
    const std::uint64_t data_size = package->size - data_start;

    Scripts scripts;
    IndexCursor cursor(index);
    for (std::uint32_t i = 0; i < header.file_count; ++i) {
        std::uint32_t name_length;
        std::string_view name;
        PackageEntry entry;
        // The name's length must be taken before the name. The sum is made in 64 bits, because in
        // 32 an offset of 4294967295 and a length of 1 would give 0 and pass.
        if (!cursor.take(name_length) || !cursor.take(name, name_length) || !cursor.take(entry) ||
            std::uint64_t{entry.file_offset} + entry.file_length > data_size ||
            !plausible(entry.file_length, entry.file_orient_length)) {
            return std::nullopt;
        }
        name = without_root(name);
        const Script script{package, data_start + entry.file_offset, entry.file_length,
                            entry.file_orient_length};
        // The table makes its own copy of the name, which points into the index. An empty path, or
        // one that occurs twice with or without its leading slash, refuses the whole package.
        if (name.empty() || !scripts.emplace(name, script).second) return std::nullopt;
    }
    return scripts;
}

}  // namespace

class ScriptPackages {
public:
    std::uint32_t seed = GetEnctyptSeed();
    Scripts scripts;

    bool add(std::unique_ptr<std::istream> bytes) {
        const std::streamoff size = bytes->seekg(0, std::ios::end).tellg();
        // The position is -1 when the file couldn't be opened.
        if (size < 0) return false;
        std::optional<Scripts> added = read_index(std::make_shared<Package>(
            Package{std::move(bytes), seed, static_cast<std::uint64_t>(size)}));
        // Nothing has touched the table yet, so a refused package leaves the earlier scripts as
        // they were.
        if (!added) return false;
        added->merge(scripts);  // keeps what the new package has already
        // The old table still holds the scripts that were replaced, and they go with this
        // assignment.
        scripts = std::move(*added);
        return true;
    }
};

ScriptPackages* PackageAnalyserNew() { return new ScriptPackages; }

void DestroyInstance(ScriptPackages* packages) { delete packages; }

void SetEncryptSeed(ScriptPackages* packages, const char* seed) {
    // Has to be set before the packages that need it are added; those already open keep the seed
    // they were read with.
    packages->seed = seed_from_text(seed);
}

bool ParsePackageFile(ScriptPackages* packages, const char* path) {
    return path && packages->add(std::make_unique<std::ifstream>(path, std::ios::binary));
}

bool ParsePackageFile2(ScriptPackages* packages, const char* bytes, std::int32_t length) {
    return bytes && length >= 0 &&
           packages->add(std::make_unique<std::istringstream>(
               std::string(bytes, static_cast<std::size_t>(length))));
}

void ClearLuaPak(ScriptPackages* packages) { packages->scripts.clear(); }

bool IsFileExist(const ScriptPackages* packages, const char* path) {
    return packages->scripts.contains(without_root(path));
}

bool GetFileBuff(ScriptPackages* packages, const char* path, std::uint8_t** buffer,
                 std::int32_t* length) {
    *buffer = nullptr;
    *length = 0;
    const auto found = packages->scripts.find(without_root(path));
    if (found == packages->scripts.end()) return false;

    const Script& script = found->second;
    Bytes stored(script.length);
    // A buffer of no bytes isn't null: that would say that there is no such script.
    auto plain = std::make_unique_for_overwrite<std::uint8_t[]>(script.plain_length);
    // On failure the caller keeps null and 0, and the buffer is freed on return.
    if (!script.package->read(script.start, stored.data(), stored.size()) ||
        !open_sealed(stored, script.package->seed, {plain.get(), script.plain_length})) {
        return false;
    }
    *buffer = plain.release();
    *length = static_cast<std::int32_t>(script.plain_length);
    return true;
}

// For the buffers of GetFileBuff, which are made as arrays and so need the array form of delete.
void FreeHGlobal(std::uint8_t* buffer) { delete[] buffer; }

}  // namespace native
