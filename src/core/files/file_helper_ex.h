// `FileHelperEx`: whole files of the client.
//
// A resource path, such as "version/version.txt", names a file in the writable folder and, behind
// it, one in the installed package: reading takes the writable copy if there is one, writing makes
// it. Other paths are absolute. Missing folders are made. A write either leaves the whole new file
// in its place or changes nothing, also when the process is killed or the power goes; a path with a
// ".." segment is refused. An empty file is a file like any other.
//
// Nothing here throws: a failure is logged and returned. The static writers that take absolute
// paths may run on any thread, on different files; whatever reads the package belongs to the main
// thread.
#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "core/data/bytes.h"

namespace client {

class FileHelperEx {
public:
    // The newest copy, deciphered if it was written so.
    static std::optional<Bytes> ReadFileByPath(const std::string& path);
    static std::optional<Bytes> ReadAllBytes(const std::string& path);
    static std::string ReadAllText(const std::string& path);  // empty when there is no file
    // The packaged copy.
    static std::optional<Bytes> ReadAllBytesInStreamingAsset(const std::string& path);
    static std::string ReadAllTextInStreamingAsset(const std::string& path);
    // The newest copy of a script, or the packaged one if that mayn't be run
    // (`core/data/release_signature.h`), or is empty, as a power cut can leave it.
    static std::optional<Bytes> ReadScript(const std::string& path);
    static std::optional<Bytes> ReadScript(const std::string& path, std::optional<Bytes> newest);

    static bool WriteAllText(const std::string& path, std::string_view content);
    static bool WriteAllBytes(const std::string& path, std::span<const std::uint8_t> content);

    // From here on, paths are absolute.
    static bool WriteAllBytesAbs(const std::string& path, std::span<const std::uint8_t> content);
    // With `needEncrypt`, and while enciphering is on, as an enciphered buffer.
    static bool WriteFile(std::span<const std::uint8_t> buffer, std::string_view dst,
                          bool needEncrypt);
    // The rest of a stream, passed through `buffer` if one is given.
    static bool WriteFile(const ByteSource& stream, std::string_view dst,
                          std::span<std::uint8_t> buffer = {});
    static bool CreateParentDirectory(const std::string& file);
    // One file out of several. Without `over_ride`, an existing file stays and the answer is false.
    static bool FileConcat(const std::string& dest_file,
                           const std::vector<std::string>& src_file_list, bool over_ride);
    static bool CopyFile(const std::string& src_path, const std::string& dest_path, bool over_ride);
    static bool UnzipToDirectory(const std::string& target_path, const std::string& zip_file_path);

    // Packaged files into the writable folder, or to an absolute path.
    static bool ExportFile(const std::string& source_path, const std::string& destination_path,
                           bool needEncrypt);
    static bool ExportFile(const std::string& path, bool needEncrypt);
    // Without `force_export`, only when there is no writable copy yet.
    static void exportFileByPath(const std::string& db_path, bool force_export);
};

}  // namespace client
