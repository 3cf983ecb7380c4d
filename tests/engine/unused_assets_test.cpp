/*
 * Checks which assets survive unloading, both when it is done in one go and when it is spread over
 * steps or frames. A Ref held by a test keeps an asset and whatever can be reached from it, while
 * plain pointers and references among unreached assets don't count. Each test makes or loads
 * assets, unloads, ends the frame where it drives that itself, and then looks at Asset::all().
 */
#include "engine/content/unused_assets.h"

#include "engine/scene/frame.h"
#include "tests/engine/content_fixture.h"

using namespace engine;

namespace {

TEST_F(ContentTest, OnlyWhatNobodyReachesIsUnloaded) {
    Card* circle_a = make<Card>();
    Card* circle_b = make<Card>();
    circle_a->next = {circle_b};
    // The two refer to each other, and the second to itself as well, so counting references would
    // keep them forever. Nothing outside leads to them, and they have to go.
    circle_b->next = {circle_a, circle_b};
    const Ref<Card> held = make<Card>();
    Card* below = make<Card>();
    held->next = {below};
    below->hidden = make<TextAsset>();

    EXPECT_EQ(Asset::all().size(), 5);
    unload_unused_assets();
    Objects::end_frame();
    // What stays is held, below and the text asset: a chain of two steps that starts at the one
    // Ref.
    EXPECT_EQ(Asset::all().size(), 3);
    EXPECT_TRUE(below->hidden);
}

TEST_F(ContentTest, ATreeIsUsedByAnyPartOfIt) {
    Bundle* bundle = open({{"card.record.json", R"({"class": "Card"})"},
                           {"text.txt", "t"},
                           {"tree.object.json", R"({"id": "root", "children": [
        {"components": [{"class": "Pointer", "object": {"object": "root"},
                         "card": {"asset": "card"}}]}]})"}});
    Ref<Pointer> part = bundle->load<SceneObject>("tree")->component_in_children<Pointer>();
    const Ref<Card> card = part->card;
    // This closes a circle between the card and the tree whose Pointer refers to it. The Ref to
    // that component, which sits on a child, has to be enough for the whole tree.
    part->card->shown = bundle->load<SceneObject>("tree");
    const std::uint32_t card_id = card.id();
    bundle->load("text");

    unload_unused_assets();
    EXPECT_TRUE(part);
    // An unloaded card would be read from the bundle again and get another id.
    EXPECT_EQ(bundle->load("card")->id(), card_id);
    Objects::end_frame();
    EXPECT_EQ(Asset::all().size(), 2);
}

// References that move between two steps neither cost an asset in use its life, nor save others.
TEST_F(ContentTest, UnloadingOverFramesStaysExact) {
    Bundle* bundle = open({{"a.record.json", R"({"class": "Card", "next": [{"asset": "b"}]})"},
                           {"b.record.json", R"({"class": "Card"})"}});
    // Each round moves the reference at a later step, so that the change falls into different
    // stages of the work.
    for (int wait = 0; wait < 12; ++wait) {
        bundle->load("a");
        // This pair is referred to from nowhere outside, so there is something to unload in every
        // round.
        make<Card>()->next = {make<Card>()};
        UnusedAssets work;
        bool done = false;
        Ref<Card> rescued;
        for (int i = 0; !done; ++i) {
            if (i == wait) {
                // Taken out of its only holder: as many references as before, but another kind.
                Card* a = bundle->load<Card>("a");
                rescued = std::exchange(a->next.at(0), nullptr);
            }
            // With no time to spend, a call does as little as it can, which spreads the work over
            // the most steps.
            done = work.step(std::chrono::nanoseconds(0));
        }
        // An id without an object would mean that the asset was destroyed while this Ref held it.
        // If the work ended before the step number reached wait, nothing was taken out and the id
        // is 0.
        EXPECT_TRUE(rescued || !rescued.id()) << wait;
        unload_unused_assets();
        Objects::end_frame();
        // Only the rescued card may be left; a has no holder besides the bundle it came from.
        EXPECT_EQ(Asset::all().size(), rescued ? 1 : 0) << wait;
        rescued = nullptr;
        unload_unused_assets();
        Objects::end_frame();
    }
}

TEST_F(ContentTest, UnloadsAtOnceAlsoWhileFramesAreAtIt) {
    // So many cards are meant to leave work over after a single frame, so that the immediate
    // unload comes in between.
    for (int i = 0; i < 5000; ++i) make<Card>();
    unload_unused_assets_over_frames();
    Frame::run();
    unload_unused_assets();
    Objects::end_frame();
    EXPECT_TRUE(Asset::all().empty());
    // The work spread over frames may still have a share to do, and must cope with its assets
    // being gone.
    Frame::run();
}

TEST_F(ContentTest, FramesUnloadUnusedAssetsAsOftenAsAsked) {
    for (int round = 0; round < 2; ++round) {
        make<Card>();
        unload_unused_assets_over_frames();
        Frame::run();
        make<Card>();
        // The second card is made when the first request may already be in progress. Asking again
        // during that work has to lead to its being unloaded too, and asking twice does no harm.
        unload_unused_assets_over_frames();
        unload_unused_assets_over_frames();
        // The limit turns a request that is lost into a failure instead of an endless loop.
        for (int frame = 0; frame < 1000 && !Asset::all().empty(); ++frame) Frame::run();
        EXPECT_TRUE(Asset::all().empty());
    }
}

}  // namespace
