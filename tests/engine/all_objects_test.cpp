/*
 * Compares all_objects() with a list the test keeps for itself while objects are made and ended at
 * random. The two must agree entry by entry, in order of id.
 */
#include "engine/object/all_objects.h"

#include <algorithm>
#include <random>

#include "engine/scene/scene_object.h"
#include "tests/support/client_fixture.h"

namespace engine {
namespace {

using AllObjects = client::ClientTest;

TEST_F(AllObjects, AreThoseThatHaveNotEnded) {
    const std::vector<Object*> before = all_objects();
    std::mt19937 random(1);
    std::vector<Object*> made;
    for (int round = 0; round < 30; ++round) {
        for (int i = 0; i < 20; ++i) {
            SceneObject* const object = SceneObject::create();
            made.insert(made.end(), {object, &object->transform()});
        }
        for (int i = 0; i < 18; ++i) {
            // An even index, so that a scene object and its transform leave the list together: of
            // 40 entries it picks 0, 2, up to 38.
            const auto at = made.begin() + std::ptrdiff_t(random() % (made.size() / 2) * 2);
            destroy_now(*at);
            made.erase(at, at + 2);
        }
        std::vector<Object*> expected = before;
        std::ranges::sort(made, {}, &Object::id);
        expected.insert(expected.end(), made.begin(), made.end());
        ASSERT_EQ(all_objects(), expected);
        // Only every third round ends the frame, so the list is also compared while ended objects
        // still wait for that.
        if (round % 3 == 0) Objects::end_frame();
    }
}

}  // namespace
}  // namespace engine
