// The package reader over any bytes: once as a whole package, and once as a plain index with a data
// area behind it, sealed here, since no fuzzer gets through cipher and checksum by itself.

#include <algorithm>
#include <cstring>
#include <vector>

#include "native/block_cipher.h"
#include "native/deflate.h"
#include "native/package_format.h"
#include "native/script_packages.h"
#include "native/seed.h"

using Bytes = std::vector<std::uint8_t>;

namespace {

void read(const Bytes& package) {
    native::ScriptPackages* packages = native::PackageAnalyserNew();
    native::ParsePackageFile2(packages, reinterpret_cast<const char*>(package.data()),
                              static_cast<int>(package.size()));
    for (const char* name : {"a", "b/c", ""}) {
        std::uint8_t* buffer;
        std::int32_t length;
        native::GetFileBuff(packages, name, &buffer, &length);
        native::FreeHGlobal(buffer);
    }
    native::DestroyInstance(packages);
}

// The input: number of files and length of the index, a byte each; the index; the data area.
Bytes sealed(const std::uint8_t* data, std::size_t size) {
    const std::size_t index_length = std::min<std::size_t>(data[1], size - 2);
    Bytes index(index_length + 64);
    index.resize(native::Deflate(index.data(), static_cast<int>(index.size()), data + 2,
                                 static_cast<int>(index_length)));
    native::encipher(index, native::GetEnctyptSeed());

    native::PackageHeader header;
    header.file_count = data[0];
    header.header_length = static_cast<std::uint32_t>(index.size());
    header.header_length_orient = static_cast<std::uint32_t>(index_length);
    Bytes package(sizeof header);
    std::memcpy(package.data(), &header, sizeof header);
    package.insert(package.end(), index.begin(), index.end());
    package.insert(package.end(), data + 2 + index_length, data + size);
    return package;
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    read(Bytes(data, data + size));
    if (size >= 2) read(sealed(data, size));
    return 0;
}
