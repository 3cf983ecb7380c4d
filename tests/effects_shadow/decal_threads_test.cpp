// The search for a decal, on a worker.

#include "engine/threads/thread.h"
#include "tests/effects_shadow/hills.h"
#include "tests/support/client_fixture.h"

namespace client {
namespace {

using DecalsOnAWorker = ClientTest;

TEST_F(DecalsOnAWorker, EqualCuttingEveryTriangleWhateverBecomesOfTheTree) {
    MeshTreeSearch search, plain;
    // Waiting for a search that was never started must return, and must not make it count as done.
    search.Wait();
    EXPECT_FALSE(search.IsDone());

    for (int round = 0; round < 20; ++round) {
        MeshTree* const tree = hills(20, 20);
        const VMeshProjector* const projector = projector_on({0.3f, 0, 0}, {80, round * 17, 0}, 5);
        aim(search, *projector);
        aim(plain, *projector);
        // The expected faces are worked out while the tree still exists.
        plain.Search(without_tree(*tree->data()));

        search.AsyncStart(*tree);
        EXPECT_FALSE(search.IsDone());
        const engine::Thread worker([&] { MeshTreeSearch::s_searchCallback(&search); });
        // The tree goes while the worker may still be searching, so the search must not depend on
        // the tree staying alive. Results are read only after `Wait`.
        engine::destroy_now(tree);
        engine::Objects::end_frame();
        search.Wait();
        EXPECT_TRUE(search.IsDone());
        EXPECT_EQ(faces_of(search), faces_of(plain));
    }
}

}  // namespace
}  // namespace client
