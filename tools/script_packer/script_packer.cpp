/*
 * Builds a script package in memory: a plain header, a sealed index, then the sealed scripts one
 * after another. Sealing means to compress and then encipher, for each script by itself and for
 * the index as a whole. The map's sorted order fixes the order of the scripts.
 */
#include "tools/script_packer/script_packer.h"

#include <limits>
#include <span>
#include <stdexcept>

#include "native/block_cipher.h"
#include "native/byte_queue.h"
#include "native/deflate.h"
#include "native/package_format.h"
#include "tools/files.h"

namespace tools {
namespace {

using Bytes = std::vector<std::uint8_t>;

// A view, not a copy: a temporary passed in lives just until the end of the full expression.
template <typename Record>
std::span<const std::uint8_t> bytes_of(const Record& record) {
    return {reinterpret_cast<const std::uint8_t*>(&record), sizeof record};
}
// Chosen over the template for strings, which would give the string object's own bytes instead of
// its text.
std::span<const std::uint8_t> bytes_of(const std::string& text) {
    return {reinterpret_cast<const std::uint8_t*>(text.data()), text.size()};
}

std::uint32_t word(std::size_t value) {
    // The limit is that of a signed number, as `Deflate` takes its sizes so: 2147483647 passes,
    // one more throws.
    if (value > std::numeric_limits<std::int32_t>::max()) {
        throw std::length_error("too much for one script package");
    }
    return static_cast<std::uint32_t>(value);
}

Bytes seal(std::span<const std::uint8_t> plain, std::uint32_t seed) {
    // Leaves room for data that grows when compressed: 10000 bytes get 10000 + 10 + 64 = 10074.
    // The check of this size covers the smaller `plain` too.
    Bytes sealed(plain.size() + plain.size() / 1000 + 64);
    const std::int32_t used =
        native::Deflate(sealed.data(), static_cast<std::int32_t>(word(sealed.size())), plain.data(),
                        static_cast<std::int32_t>(plain.size()));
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
    native::ByteQueue index;
    native::ByteQueue data;
    for (const auto& [name, text] : scripts) {
        const Bytes sealed = seal(bytes_of(text), seed);
        index.append(bytes_of(word(name.size())));
        index.append(bytes_of(name));
        // The offset is taken before the script is appended, and counts from the start of the data
        // part. Scripts of 100 and 60 sealed bytes lie at 0 and 100.
        index.append(bytes_of(native::PackageEntry{word(data.bytes().size()), word(sealed.size()),
                                                   word(text.size())}));
        data.append(sealed);
    }
    const Bytes sealed_index = seal(index.bytes(), seed);

    native::PackageHeader header;
    header.file_count = word(scripts.size());
    // Both lengths are the index's, sealed and plain, without the header itself.
    header.header_length = word(sealed_index.size());
    header.header_length_orient = word(index.bytes().size());
    native::ByteQueue package;
    package.append(bytes_of(header));
    package.append(sealed_index);
    package.append(data.bytes());
    return {package.bytes().begin(), package.bytes().end()};
}

}  // namespace tools
