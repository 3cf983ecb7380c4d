#include "tools/script_packer/script_packer.h"

#include <limits>
#include <stdexcept>

#include "native/block_cipher.h"
#include "native/deflate.h"
#include "native/package_format.h"
#include "tools/files.h"

namespace tools {
namespace {

using Bytes = std::vector<std::uint8_t>;

void append(Bytes& bytes, const void* data, std::size_t length) {
    const auto* first = static_cast<const std::uint8_t*>(data);
    bytes.insert(bytes.end(), first, first + length);
}

std::uint32_t word(std::size_t value) {
    if (value > std::numeric_limits<std::int32_t>::max()) {
        throw std::length_error("too much for one script package");
    }
    return static_cast<std::uint32_t>(value);
}

Bytes seal(const void* plain, std::size_t length, std::uint32_t seed) {
    Bytes sealed(length + length / 1000 + 64);
    const std::int32_t used =
        native::Deflate(sealed.data(), static_cast<std::int32_t>(word(sealed.size())),
                        static_cast<const std::uint8_t*>(plain), static_cast<std::int32_t>(length));
    sealed.resize(static_cast<std::size_t>(used));
    native::encipher(sealed, seed);
    return sealed;
}

}  // namespace

Scripts scripts_in(const std::filesystem::path& folder) {
    Scripts scripts;
    for (auto& [name, text] : read_folder(folder)) {
        scripts["lua_source/" + name] = std::move(text);
    }
    return scripts;
}

Bytes pack_scripts(const Scripts& scripts, std::uint32_t seed) {
    Bytes index;
    Bytes data;
    for (const auto& [name, text] : scripts) {
        const Bytes sealed = seal(text.data(), text.size(), seed);
        const std::uint32_t name_length = word(name.size());
        const native::PackageEntry entry{word(data.size()), word(sealed.size()), word(text.size())};
        append(index, &name_length, sizeof name_length);
        append(index, name.data(), name.size());
        append(index, &entry, sizeof entry);
        append(data, sealed.data(), sealed.size());
    }
    const Bytes sealed_index = seal(index.data(), index.size(), seed);

    native::PackageHeader header;
    header.file_count = word(scripts.size());
    header.header_length = word(sealed_index.size());
    header.header_length_orient = word(index.size());
    Bytes package;
    package.reserve(sizeof header + sealed_index.size() + data.size());
    append(package, &header, sizeof header);
    append(package, sealed_index.data(), sealed_index.size());
    append(package, data.data(), data.size());
    return package;
}

}  // namespace tools
