/*
 * Turns the bytes of a zip archive into a `BundleFile` and finds entries in it by name.
 * `read_bundle` sorts the archive's files into the description, scenes and assets; scenes are
 * parsed at once, while asset files stay bytes until `Entry::read` hands them to their kind. The
 * description is applied last, since its main asset is looked up with `find`, which needs all keys
 * present and sorted.
 */
#include "engine/content/bundle_file.h"

#include <algorithm>
#include <fstream>
#include <nlohmann/json.hpp>

#include "engine/content/archive.h"
#include "engine/json_text.h"
#include "engine/nearest_name.h"

namespace engine {
namespace {

constexpr std::string_view kDescription = "bundle.json";
constexpr std::string_view kScene = ".scene.json";

std::size_t hash_of(std::string_view name) { return std::hash<std::string_view>()(name); }

// Both keys hold the number of entries so far, which is the index the new entry is about to get,
// so they have to be pushed before it.
void add_entry(BundleFile& bundle, ArchiveFile file) {
    const AssetKind& kind = AssetKinds::of_file(file.name);
    std::string name = short_name(file.name, kind.suffix);
    bundle.keys.push_back({hash_of(name), bundle.entries.size()});
    bundle.keys.push_back({hash_of(file.name), bundle.entries.size()});
    bundle.entries.push_back(
        {std::move(file.name), std::move(name), &kind,
         std::make_shared<std::vector<std::uint8_t>>(std::move(file.bytes)),
         file.packed ? std::make_shared<PackedFile>(std::move(*file.packed)) : nullptr});
}

void describe(BundleFile& bundle, const Json& description) {
    if (std::string own = description.value("name", ""); !own.empty()) bundle.name = std::move(own);
    const std::string main = description.value("main", "");
    if (main.empty()) return;
    const BundleFile::Entry* found = bundle.find(main);
    if (!found) {
        NearestName meant(main);
        for (const BundleFile::Entry& entry : bundle.entries) meant.consider(entry.name);
        throw ContentError("no main asset \"" + main + '"' + meant.hint());
    }
    bundle.main = static_cast<std::size_t>(found - bundle.entries.data());
}

}  // namespace

// `file` has to end with `suffix`, as only its length is cut off. "gui/hero.object.json" with
// ".object.json" gives "hero"; "gui/hero.v2.png" with an empty suffix gives "hero.v2". A name
// without a dot stays whole.
std::string short_name(std::string_view file, std::string_view suffix) {
    file.remove_suffix(suffix.size());
    if (const auto slash = file.rfind('/'); slash != file.npos) file.remove_prefix(slash + 1);
    if (suffix.empty()) file = file.substr(0, file.rfind('.'));
    return std::string(file);
}

BundleFile read_bundle(std::span<const std::uint8_t> bytes, const std::string& name,
                       std::vector<std::string>* faults) {
    BundleFile bundle;
    bundle.name = name;
    // Runs the step for one file. Without `faults` the first error ends the whole reading; with
    // it, the error is noted and the loop goes on to the next file.
    const auto read = [faults](std::string_view file, const auto& take) {
        try {
            take();
        } catch (const std::exception& error) {
            const std::string fault = std::string(file) + ": " + error.what();
            if (!faults) throw ContentError(fault);
            faults->push_back(fault);
        }
    };
    Json description;
    for (ArchiveFile& file : read_archive(bytes)) {
        if (file.name == kDescription) {
            read(file.name, [&] { description = parse_json<Json>(file.bytes); });
        } else if (file.name.ends_with(kScene)) {
            read(file.name, [&] {
                bundle.scenes.push_back({short_name(file.name, kScene),
                                         std::make_shared<Json>(parse_json<Json>(file.bytes))});
            });
        } else {
            add_entry(bundle, std::move(file));
        }
    }
    // By hash and then by entry, so that entries of equal hash are met in stored order.
    std::ranges::sort(bundle.keys);
    if (!description.is_null()) read(kDescription, [&] { describe(bundle, description); });
    return bundle;
}

BundleFile read_bundle(const std::filesystem::path& file, const std::string& name) {
    std::vector<std::uint8_t> bytes(std::filesystem::file_size(file));
    std::ifstream in(file, std::ios::binary);
    if (!in.read(reinterpret_cast<char*>(bytes.data()), std::ssize(bytes))) {
        throw ContentError("can't be read");
    }
    return read_bundle(bytes, name.empty() ? file.filename().string() : name);
}

// To go on after entry 3, the search starts at the key {hash, 4}, which also passes a second key
// of entry 3. The names are compared as well, because different names can share a hash.
BundleFile::Entry* BundleFile::find(std::string_view wanted, const Entry* after) {
    const Key first{hash_of(wanted),
                    after ? static_cast<std::size_t>(after - entries.data()) + 1 : 0};
    for (auto key = std::ranges::lower_bound(keys, first);
         key != keys.end() && key->hash == first.hash; ++key) {
        Entry& entry = entries[key->entry];
        if (entry.name == wanted || entry.file == wanted) return &entry;
    }
    return nullptr;
}

std::shared_ptr<void> BundleFile::Entry::read() {
    if (!bytes) return kind->read(packed->unpack());
    // With a packed form, the first read takes the bytes out of the entry and later ones unpack
    // again; `plain` keeps them alive until the kind is done.
    const auto plain = packed ? std::exchange(bytes, nullptr) : bytes;
    return kind->read(*plain);
}

void BundleFile::Entry::read_ahead() {
    try {
        data = read();
    } catch (const std::exception&) {
    }
}

}  // namespace engine
