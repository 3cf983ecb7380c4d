/*
 * Keeps the kinds of assets in one list that starts with the one for plain files, and chooses a
 * file's kind by the longest suffix that fits its name.
 */
#include "engine/content/asset_kind.h"

#include <deque>

#include "engine/content/text_asset.h"

namespace engine {
namespace {

struct AnyFile {
    using Type = TextAsset;
    static constexpr std::string_view suffix = "";
    static std::vector<std::uint8_t> read(std::span<const std::uint8_t> file) {
        return {file.begin(), file.end()};
    }
    static TextAsset* make(std::vector<std::uint8_t>& bytes) {
        return engine::make<TextAsset>(std::move(bytes));
    }
    static std::vector<std::uint8_t> write(const TextAsset& asset, const References&) {
        return asset.bytes();
    }
};

// None ever moves: open bundles point at them.
std::deque<AssetKind>& kinds() {
    static auto* const all = new std::deque<AssetKind>{AssetKind::of<AnyFile>()};
    return *all;
}

}  // namespace

void AssetKinds::add(const AssetKind& kind) { kinds().push_back(kind); }

const AssetKind& AssetKinds::of_file(std::string_view name) {
    const AssetKind* best = &kinds().front();
    for (const AssetKind& kind : kinds()) {
        // For `rain.record.json`, a kind for `.record.json` (12 characters) beats one for `.json`
        // (5), whichever was added first. Of two equal suffixes the earlier one wins, as the
        // comparison is strict.
        if (name.ends_with(kind.suffix) && kind.suffix.size() > best->suffix.size()) best = &kind;
    }
    return *best;
}

}  // namespace engine
