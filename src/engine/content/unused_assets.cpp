/*
 * Finds unused assets by counting. From the references to an asset and its parts it takes away
 * those held by the searched assets themselves and by bundles; an asset with some left over is
 * used, and so is everything reachable from it. `UnusedAssets` runs such a search in slices,
 * repeats it in one go on what seemed unused, then hides and destroys what remains. The free
 * functions do this at once or from a frame listener.
 */
#include "engine/content/unused_assets.h"

#include <unordered_set>

#include "engine/content/bundle.h"
#include "engine/reset.h"
#include "engine/scene/frame.h"

namespace engine {
namespace {

constexpr std::chrono::milliseconds kPerFrame{2};
// Stands for no limit: the longest duration would overflow when added to the present time.
constexpr std::chrono::hours kAtOnce{1};

std::optional<UnusedAssets> over_frames;  // what the frames are at
int requests = 0, listener = 0;

const Reset reset{requests, [] {
                      Frame::events.remove(std::exchange(listener, 0));
                      over_frames.reset();
                  }};

}  // namespace

UnusedAssets::Search::Search(std::vector<Ref<Asset>> assets) {
    nodes_.reserve(assets.size());
    for (Ref<Asset>& asset : assets) nodes_.push_back({std::move(asset)});
}

template <typename Visit>
void UnusedAssets::Search::each_target(Node& node, const Visit& visit) {
    if (!node.asset) return;
    node.asset->each_ref([&](AnyRef& ref, const ClassInfo&) {
        const auto found = part_of_.find(ref.id());
        if (found != part_of_.end()) visit(found->second);
    });
}

// Each phase keeps its place in a member, so a call goes on where the last one stopped. Some work
// is done before the clock is looked at, so even a tiny budget gets ahead.
bool UnusedAssets::Search::step(Clock::time_point until) {
    const auto late = [&] { return Clock::now() >= until; };

    // Every reference to an asset or its parts,
    while (counted_ < nodes_.size()) {
        Node& node = nodes_[counted_];
        if (node.asset) {
            node.asset->each_part([&](Object& part) {
                part_of_.emplace(part.id(), counted_);
                node.uses += Objects::references(part);
            });
            --node.uses;  // ours
        }
        ++counted_;
        if (late()) return false;
    }
    // less those that these assets hold themselves,
    while (subtracted_ < nodes_.size()) {
        // If A and B refer to each other and something else holds A, then A is left with 2 - 1 = 1
        // and B with 1 - 1 = 0; B is kept only because A reaches it.
        each_target(nodes_[subtracted_], [&](std::size_t target) { --nodes_[target].uses; });
        ++subtracted_;
        if (late()) return false;
    }
    // less those of the bundles, are uses.
    if (!std::exchange(seeded_, true)) {
        Bundle::each_taken([&](AnyRef& ref, const ClassInfo&) {
            const auto found = part_of_.find(ref.id());
            if (found != part_of_.end()) --nodes_[found->second].uses;
        });
        for (std::size_t i = 0; i < nodes_.size(); ++i) {
            // The count can fall below 0 when references went away between two steps.
            if (nodes_[i].uses <= 0) continue;
            nodes_[i].reached = true;
            reached_.push_back(i);
        }
    }
    while (!reached_.empty()) {
        const std::size_t from = reached_.back();
        reached_.pop_back();
        each_target(nodes_[from], [&](std::size_t target) {
            // A node gets onto the list only once, so circles come to an end.
            if (std::exchange(nodes_[target].reached, true)) return;
            reached_.push_back(target);
        });
        if (late()) return false;
    }
    return true;
}

std::vector<Ref<Asset>> UnusedAssets::Search::unused() const {
    std::vector<Ref<Asset>> found;
    for (const Node& node : nodes_) {
        if (!node.reached && node.asset) found.push_back(node.asset);
    }
    return found;
}

UnusedAssets::UnusedAssets() {
    std::vector<Ref<Asset>> assets;
    assets.reserve(Asset::all().size());
    // Assets made later are not in the search, so what they refer to counts as used.
    for (Asset* asset : Asset::all()) assets.emplace_back(asset);
    search_.emplace(std::move(assets));
}

bool UnusedAssets::step(Clock::duration budget) {
    const Clock::time_point until = Clock::now() + budget;
    if (search_) {
        if (!search_->step(until)) return false;

        // References may have moved since the search began. What it left is searched once more,
        // in one go: that way nothing in use is ever taken, and what was unused still is.
        std::vector<Ref<Asset>> left = search_->unused();
        // Moved, since a second `Ref` to each would count as a use.
        search_.emplace(std::move(left));
        search_->step(Clock::time_point::max());
        unused_ = search_->unused();
        search_.reset();

        // From here on nobody can reach them, not even by asking their bundles.
        std::unordered_set<std::uint32_t> gone;
        for (const Ref<Asset>& asset : unused_) {
            gone.insert(asset.id());
            asset->hide();
        }
        Bundle::each_taken([&](AnyRef& ref, const ClassInfo&) {
            if (gone.contains(ref.id())) ref = nullptr;
        });
    }
    while (!unused_.empty()) {
        destroy_now(unused_.back().get());
        unused_.pop_back();
        if (Clock::now() >= until) return unused_.empty();
    }
    return true;
}

void unload_unused_assets() {
    if (over_frames) over_frames->step(kAtOnce);  // what it looks at would count as used
    UnusedAssets().step(kAtOnce);
}

void unload_if_unused(Asset* asset) {
    if (!asset) return;
    std::uint32_t uses = Objects::references(*asset);
    // References from other assets do count here, unlike in the search.
    Bundle::each_taken([&](AnyRef& ref, const ClassInfo&) { uses -= ref.id() == asset->id(); });
    if (uses == 0) destroy_now(asset);
}

void unload_unused_assets_over_frames() {
    if (++requests > 1) return;
    listener = Frame::events.add([] {
        if (!over_frames) {
            // Requests made before this frame are served by the pass that begins now. Later ones
            // leave the count above 0 at its end, and the next frame starts one more pass for them
            // all.
            requests = 1;
            over_frames.emplace();
        }
        if (!over_frames->step(kPerFrame)) return;
        over_frames.reset();
        if (--requests == 0) Frame::events.remove(listener);
    });
}

bool is_unloading_over_frames() { return requests > 0; }

}  // namespace engine
