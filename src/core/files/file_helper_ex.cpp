/*
 * Reads and writes whole files on top of `NewFile`, `ZipArchive` and the host's package. The work
 * runs in lambdas handed to `attempt`, which turns an exception into a log line and false, so the
 * helpers above it are free to throw. Reads go to the writable copy first and fall back to the
 * package when that copy is missing or can't be read. Writes make the parent folder, fill a file
 * beside the target and put it in place as the last step.
 */
#include "core/files/file_helper_ex.h"

#include <algorithm>
#include <filesystem>
#include <stdexcept>
#include <utility>

#include "core/data/data_encrypt.h"
#include "core/data/release_signature.h"
#include "core/files/files.h"
#include "core/files/zip_archive.h"
#include "core/host.h"
#include "core/log/vlog.h"
#include "core/text/text.h"
#include "core/util/util.h"

namespace client {
namespace {

// Does the work, or logs `line` with `names` and, behind them, what went wrong.
template <typename Work, typename... Names>
bool attempt(Work&& work, std::string_view line, const Names&... names) {
    try {
        work();
        return true;
    } catch (const std::exception& error) {
        // The error text fills the placeholder after the last name: with one name it is {1}, with
        // two it is {2}.
        VLog::LogError(line, names..., error.what());
        return false;
    }
}

void make_parent(const std::string& file) {
    // Checked before anything is made, so a refused path leaves no folders behind.
    refuse_parent_segments(file);
    std::filesystem::create_directories(std::filesystem::path(file).parent_path());
}

void put(const std::string& place, std::span<const std::uint8_t> content) {
    // If the write throws, the destructor of `NewFile` removes the unfinished file and the old one
    // stays.
    NewFile file(place);
    file.write(content);
    file.put_in_place();
}

void make_parent_and_put(const std::string& place, std::span<const std::uint8_t> content) {
    make_parent(place);
    put(place, content);
}

// Entries are put in place one at a time, so those before a failing one stay in the target folder.
void extract(const ZipArchive& archive, const std::string& target) {
    for (const auto& entry : archive.entries()) {
        const std::string place = target + "/" + entry.name;
        // For a folder entry such as "a/b/", the parent of the path is "a/b" itself, so this
        // already makes the folder and nothing is left to write.
        make_parent(place);
        if (entry.is_folder()) continue;
        // Asked anew for each entry, since the ones before it have used up space. The size is
        // unsigned and the free space signed; `cmp_greater` compares them without converting
        // either.
        if (std::cmp_greater(entry.size, free_space(target))) {
            throw std::runtime_error("the disk has no room for " + entry.name);
        }
        NewFile file(place);
        file.write(archive.open(entry));
        file.put_in_place();
    }
}

// A missing file and an empty one both come out as an empty text here.
std::string text_of(const std::optional<Bytes>& bytes) {
    return std::string(bytes ? as_text(*bytes) : std::string_view());
}

constexpr std::string_view kWriteFileError = "WriteFile error   file[{0}]   error[{1}]";

}  // namespace

std::optional<Bytes> FileHelperEx::ReadFileByPath(const std::string& path) {
    const std::string writable = Util::GetWritablePath(path);
    if (file_exists(writable)) {
        Bytes bytes;
        const auto read = [&] {
            // Inside the lambda, so that a refused path, a failed read and a failed deciphering
            // all end the same way: logged, then the packaged copy is tried.
            refuse_parent_segments(path);
            bytes = read_file(writable);
            DataEncrypt::LoadEncryptBufferFromMemory(bytes);
        };
        if (attempt(read, "ReadFileByPath {0} error, trying to read origin file: {1}", path)) {
            return bytes;
        }
    }
    return ReadAllBytesInStreamingAsset(path);
}

std::optional<Bytes> FileHelperEx::ReadAllBytes(const std::string& path) {
    return ReadFileByPath(path);
}

std::string FileHelperEx::ReadAllText(const std::string& path) {
    return text_of(ReadFileByPath(path));
}

std::optional<Bytes> FileHelperEx::ReadAllBytesInStreamingAsset(const std::string& path) {
    std::optional<Bytes> bytes;
    // When the read throws, `bytes` isn't assigned and the caller gets nullopt.
    const auto read = [&] {
        refuse_parent_segments(path);
        bytes = host().read_packaged(CommonProxy::StripFirstSplash(Util::HandlePath(path).path));
    };
    attempt(read, "ReadAllBytesInStreamingAsset {0} error: {1}", path);
    return bytes;
}

std::string FileHelperEx::ReadAllTextInStreamingAsset(const std::string& path) {
    return text_of(ReadAllBytesInStreamingAsset(path));
}

std::optional<Bytes> FileHelperEx::ReadScript(const std::string& path) {
    std::optional<Bytes> newest = ReadAllBytes(path);
    // If the package has no copy either, the result becomes nullopt instead of an empty script.
    if (newest && newest->empty()) newest = ReadAllBytesInStreamingAsset(path);
    return ReadScript(path, std::move(newest));
}

std::optional<Bytes> FileHelperEx::ReadScript(const std::string& path,
                                              std::optional<Bytes> newest) {
    // No script at all is passed on as it is. Otherwise the check gets the content together with
    // the normalized path, and only a refused script goes on to the packaged copy.
    if (!newest || may_run_script(*newest, CommonProxy::NormalizePath(path))) return newest;
    std::optional<Bytes> packaged = ReadAllBytesInStreamingAsset(path);
    // The optionals are compared by content: a packaged copy with the same bytes is returned
    // without a log line, while a missing one counts as different and is logged.
    if (packaged != newest) VLog::LogError("the studio didn't release the downloaded {0}", path);
    return packaged;
}

bool FileHelperEx::WriteAllText(const std::string& path, std::string_view content) {
    return attempt([&] { make_parent_and_put(Util::GetWritablePath(path), as_bytes(content)); },
                   "WriteAllText {0} error: {1}", path);
}

bool FileHelperEx::WriteAllBytes(const std::string& path, std::span<const std::uint8_t> content) {
    return attempt([&] { make_parent_and_put(Util::GetWritablePath(path), content); },
                   "WriteAllBytes {0} error: {1}", path);
}

bool FileHelperEx::WriteAllBytesAbs(const std::string& path,
                                    std::span<const std::uint8_t> content) {
    return attempt([&] { make_parent_and_put(path, content); }, "WriteAllBytesAbs {0} error: {1}",
                   path);
}

bool FileHelperEx::WriteFile(std::span<const std::uint8_t> buffer, std::string_view dst,
                             bool needEncrypt) {
    const std::string place(trimmed(dst));
    // `CreateParentDirectory` has logged its failure already, so nothing more is logged here.
    if (!CreateParentDirectory(place)) return false;
    const auto write = [&] {
        if (needEncrypt && TextEncrypt::Enabled) {
            put(place, DataEncrypt::MakeEncryptBuffer(buffer));
        } else {
            put(place, buffer);
        }
    };
    return attempt(write, kWriteFileError, place);
}

bool FileHelperEx::WriteFile(const ByteSource& stream, std::string_view dst,
                             std::span<std::uint8_t> buffer) {
    const std::string place(trimmed(dst));
    if (!CreateParentDirectory(place)) return false;
    const auto write = [&] {
        NewFile file(place);
        // An empty buffer can't be passed on: a file read into no room returns 0, which means the
        // end, and the result would be an empty file. Without a buffer `NewFile` makes its own.
        buffer.empty() ? file.write(stream) : file.write(stream, buffer);
        file.put_in_place();
    };
    return attempt(write, kWriteFileError, place);
}

bool FileHelperEx::CreateParentDirectory(const std::string& file) {
    return attempt([&] { make_parent(file); },
                   "CreateParentDirectory error   file[{0}]    error[{1}]", file);
}

bool FileHelperEx::FileConcat(const std::string& dest_file,
                              const std::vector<std::string>& src_file_list, bool over_ride) {
    if (!over_ride && file_exists(dest_file)) return false;
    if (!CreateParentDirectory(dest_file)) return false;
    // All sources are checked before the new file is opened. One that disappears after this makes
    // `open_file` throw, and the target stays as it was.
    for (const std::string& source : src_file_list) {
        if (!file_exists(source)) return false;
    }
    const auto join = [&] {
        NewFile file(dest_file);
        // Each source is opened when its turn comes. The target may be among them, since its old
        // content stays readable until `put_in_place`.
        for (const std::string& source : src_file_list) file.write(open_file(source));
        file.put_in_place();
    };
    return attempt(join, "FileConcat error  to file[{0}]    error[{1}]", dest_file);
}

bool FileHelperEx::CopyFile(const std::string& src_path, const std::string& dest_path,
                            bool over_ride) {
    // A missing source gives false without a log line.
    if (!file_exists(src_path) || !CreateParentDirectory(dest_path)) return false;
    const auto copy = [&] {
        if (!over_ride && file_exists(dest_path)) {
            // Thrown rather than returned, so that `attempt` logs it; `FileConcat` gives up
            // silently in the same case.
            throw std::runtime_error("the file is there already");
        }
        NewFile file(dest_path);
        file.write(open_file(src_path));
        file.put_in_place();
    };
    return attempt(copy, "CopyFile error    from[{0}]   to[{1}] error[{2}]", src_path, dest_path);
}

bool FileHelperEx::UnzipToDirectory(const std::string& target_path,
                                    const std::string& zip_file_path) {
    const auto unzip = [&] {
        // Made before the archive is opened, so the folder is there even when the archive has no
        // entries or can't be read.
        std::filesystem::create_directories(target_path);
        extract(ZipArchive(zip_file_path), target_path);
    };
    return attempt(unzip, "UnzipToDirectory  zipfile[{0}]    targetpath[{1}]   error[{2}]",
                   zip_file_path, target_path);
}

bool FileHelperEx::ExportFile(const std::string& source_path, const std::string& destination_path,
                              bool needEncrypt) {
    // The packaged file is held in memory as a whole, then written like any other buffer.
    const std::optional<Bytes> packaged = ReadAllBytesInStreamingAsset(source_path);
    if (!packaged) {
        VLog::LogError(kWriteFileError, destination_path, "no packaged file " + source_path);
        return false;
    }
    return WriteFile(*packaged, destination_path, needEncrypt);
}

bool FileHelperEx::ExportFile(const std::string& path, bool needEncrypt) {
    return ExportFile(path, Util::GetWritablePath(path), needEncrypt);
}

void FileHelperEx::exportFileByPath(const std::string& db_path, bool force_export) {
    // The result isn't passed on; a failed export shows only in the log and in the file still
    // being absent.
    if (force_export || !file_exists(Util::GetWritablePath(db_path))) ExportFile(db_path, false);
}

}  // namespace client
