// The library is compiled here, not linked: its interface is of standard types, and so fits only a
// program with the same standard library.
#include <fstream>  // which it uses without saying so

#define TINYGLTF_IMPLEMENTATION
#include <cstring>

#include "engine/content/gltf/library.h"
#include "engine/json_text.h"
#include "engine/object/field_type.h"

namespace engine::gltf {
namespace {

// Also keeps the size within the `unsigned` that the library takes, and the sums in `check` far
// from overflowing.
constexpr std::size_t kLargestFile = 1 << 30;

// Copies the bytes because `at` need not be aligned for a word.
std::uint32_t word_at(std::span<const std::uint8_t> file, std::size_t at) {
    std::uint32_t word = 0;
    if (at + sizeof word > file.size()) throw ContentError("it ends too early");
    std::memcpy(&word, &file[at], sizeof word);
    return word;
}

// The JSON of a binary file. The library lets the chunk behind it reach past the file's end.
std::span<const std::uint8_t> text_of_binary(std::span<const std::uint8_t> file) {
    // The header holds the whole length at byte 8; the first chunk has its length at 12 and its
    // content from 20. With a text of 100 bytes, `behind` is 120, where the next chunk would begin
    // with a length of its own and 8 bytes of head. If `behind` equals `length` there is no such
    // chunk, and nothing is read there.
    const std::size_t length = word_at(file, 8), text = word_at(file, 12), behind = 20 + text;
    if (length > file.size() || behind > length ||
        (behind < length && behind + 8 + word_at(file, behind) > length)) {
        throw ContentError("it ends too early");
    }
    return file.subspan(20, text);
}

// By how a required extension's name ends: what its files' author can do.
constexpr std::pair<std::string_view, const char*> kWaysOut[]{
    {"_compression", "export it without compression"},
    {"_quantization", "export it without compression"},
    {"_basisu", "export it with PNG or JPEG pictures"},
    {"_webp", "export it with PNG or JPEG pictures"},
    {"", "export it without that"}};

// The library would go on, and stumble over what only they explain.
void refuse_extensions(const nlohmann::json& root) {
    // Gathers all required extensions into one message, so that an author learns of them at once.
    // The last way out has an empty ending, which fits every name, so the search always finds an
    // entry; for that it must stay last.
    std::string needed;
    for (const std::string name : root.value("extensionsRequired", nlohmann::json::array())) {
        const auto way_out = std::ranges::find_if(
            kWaysOut, [&](const auto& way) { return name.ends_with(way.first); });
        needed += (needed.empty() ? "" : ", and ") + name + ": " + way_out->second;
    }
    if (!needed.empty()) throw ContentError("it needs the extension " + needed);
}

// Also what the library follows or copies unchecked while it parses.
void check(const nlohmann::json& root) {
    refuse_extensions(root);
    const auto none = nlohmann::json::array();
    // A list that the file leaves out counts as empty.
    const auto list = [&](const char* name) -> const nlohmann::json& {
        return root.contains(name) ? root[name] : none;
    };
    // A missing number counts as 0, as glTF has it for offsets. Negative numbers and fractions
    // aren't unsigned in the JSON, and so are refused here.
    const auto size = [](const nlohmann::json& in, const char* name) -> std::size_t {
        if (!in.contains(name)) return 0;
        if (in[name].is_number_unsigned() && in[name] <= kLargestFile) return in[name];
        throw ContentError(std::string(name) + " is out of range");
    };
    const nlohmann::json& buffers = list("buffers");
    // Begins at 1 because the first buffer of a binary file may go without a `uri`: its bytes are
    // in the chunk behind the JSON.
    for (std::size_t i = 1; i < buffers.size(); ++i) {
        if (buffers.at(i).value("uri", "").empty()) throw ContentError("a buffer has no source");
    }
    for (const nlohmann::json& view : list("bufferViews")) {
        const std::size_t length = size(view, "byteLength");
        // `at` throws when the index has no buffer, and `parse` turns that into a `ContentError`.
        const std::size_t room = size(buffers.at(size(view, "buffer")), "byteLength");
        // An offset of 8 and a length of 12 need 20 bytes, so a buffer of 16 is refused. Empty
        // views are refused as well.
        if (length == 0 || size(view, "byteOffset") + length > room) {
            throw ContentError("a view lies outside its buffer");
        }
    }
}

// What the callbacks share. The library hands it back to them as a `void*`, so it has to live
// until parsing is over.
struct Outside {
    const FilesBeside& beside;
    std::size_t room;  // for pictures, of which any number can name the same bytes
};

std::optional<std::string> file_beside(const std::string& name, void* outside) {
    const FilesBeside& beside = static_cast<Outside*>(outside)->beside;
    return beside ? beside(name) : std::nullopt;
}

// Fetches the whole file just to learn whether it is there, so `beside` may be asked for the same
// name more than once.
bool has_file(const std::string& name, void* outside) {
    return file_beside(name, outside).has_value();
}

// Each file taken from outside adds its size to the room for pictures, since its bytes came on top
// of those of the document.
bool take_file(std::vector<unsigned char>* bytes, std::string*, const std::string& name,
               void* outside) {
    const std::string file = file_beside(name, outside).value_or("");
    bytes->assign(file.begin(), file.end());
    static_cast<Outside*>(outside)->room += file.size();
    return true;
}

// Takes the place of the library's decoder and keeps the encoded bytes as they are. A document of
// 1000 bytes starts with room for 4000: it may name the same picture of 900 bytes four times, and
// the fifth throws.
bool keep_picture(tinygltf::Image* image, int, std::string*, std::string*, int, int,
                  const unsigned char* bytes, int size, void* outside) {
    std::size_t& room = static_cast<Outside*>(outside)->room;
    if (std::size_t(size) > room) throw ContentError("its pictures are larger than it is");
    room -= std::size_t(size);
    image->image.assign(bytes, bytes + size);
    return true;
}

}  // namespace

// The handler belongs to the whole function, so errors of the JSON parser and of `check` leave
// with the same prefix as those of the library.
tinygltf::Model parse(std::span<const std::uint8_t> file, const FilesBeside& beside) try {
    if (file.size() > kLargestFile) throw ContentError("it is too large");
    const bool binary = file.size() >= 4 && std::memcmp(file.data(), "glTF", 4) == 0;
    // Has to come before the library sees the file. The JSON is thus parsed twice, once here and
    // once by the library.
    check(parse_json<nlohmann::json>(binary ? text_of_binary(file) : file));

    Outside outside{beside, 4 * file.size()};
    tinygltf::TinyGLTF library;
    // Names pass through unchanged, and there is no callback for writing, as nothing is written.
    library.SetFsCallbacks({has_file, [](const std::string& name, void*) { return name; },
                            take_file, nullptr, &outside});
    library.SetImageLoader(keep_picture, &outside);
    tinygltf::Model model;
    std::string fault, warning;
    const auto size = unsigned(file.size());
    const bool parsed =
        binary ? library.LoadBinaryFromMemory(&model, &fault, &warning, file.data(), size)
               : library.LoadASCIIFromString(&model, &fault, &warning,
                                             reinterpret_cast<const char*>(file.data()), size, "");
    if (!parsed) throw ContentError(fault.empty() ? "damaged" : fault.substr(0, fault.find('\n')));
    return model;
} catch (const std::exception& error) {
    throw ContentError(std::string("glTF: ") + error.what());
}

}  // namespace engine::gltf
