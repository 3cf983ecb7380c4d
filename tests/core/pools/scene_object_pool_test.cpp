/*
 * Covers the cache of scene objects kept under string keys, and the pool of components that live
 * on scene objects. The fixture replaces the engine's clock with a number that the tests move by
 * hand, and its release callback merely notes what the cache gives up. Shedding can thus be
 * counted exactly, whether it comes from lack of room, from age or from a full clear.
 */
#include "core/pools/scene_object_pool.h"

#include <gtest/gtest.h>

#include "core/pools/component_pool.h"
#include "core/settings/common_const.h"
#include "engine/application/time.h"
#include "engine/object/describe.h"
#include "render/quality/hard_ware_quality.h"
#include "tests/support/client_fixture.h"

using namespace client;
using engine::SceneObject;

namespace {

class SceneObjects : public ClientTest {
protected:
    double now = 1000;
    std::vector<SceneObject*> released;

    SceneObjects() {
        engine::Time::set_clock([this] { return now; });
    }
    SceneObject* object() { return SceneObject::create(); }
    void fill(SceneObjectPool& pool, const std::string& key, int count) {
        for (int i = 0; i < count; ++i) pool.AddCache(key, object());
    }
    auto releaser() {
        return [this](SceneObject* object) { released.push_back(object); };
    }
};

TEST_F(SceneObjects, ComeBackOldestFirst) {
    SceneObjectPool pool(releaser(), 3);
    SceneObject *a = object(), *b = object(), *gone = object();
    EXPECT_TRUE(pool.AddCache("fire", gone));
    EXPECT_TRUE(pool.AddCache("fire", a));
    EXPECT_TRUE(pool.AddCache("fire", b));
    // The pool is full with three objects, but b is already inside: it is refused, and nothing is
    // released for it.
    EXPECT_FALSE(pool.AddCache("fire", b));
    EXPECT_TRUE(released.empty()) << "what is there already needs no room";
    // An object destroyed while cached is passed over, so the next hit yields a, though gone was
    // added first.
    engine::destroy_now(gone);
    EXPECT_EQ(pool.TryHitCache("fire"), a);
    EXPECT_EQ(pool.TryHitCache("fire"), b);
    EXPECT_EQ(pool.TryHitCache("fire"), nullptr);
    EXPECT_EQ(pool.TryHitCache("smoke"), nullptr);
}

TEST_F(SceneObjects, MakeRoomByThirds) {
    SceneObjectPool pool(releaser(), 11);
    fill(pool, "fire", 9);
    fill(pool, "smoke", 2);
    // With 9 + 2 the pool is at its limit of 11. Adding one more releases a third of the nine
    // under "fire" and leaves six.
    pool.AddCache("smoke", object());
    EXPECT_EQ(released.size(), 3u);
    EXPECT_EQ(pool.GetCacheCountByKey("fire"), 6);
    EXPECT_EQ(pool.GetCacheCountByKey("smoke"), 3);
}

TEST_F(SceneObjects, LeaveWornTemplatesAFewAFrame) {
    SceneObjectPool pool(releaser(), 80);
    fill(pool, "worn", 9);
    fill(pool, "used", 9);
    now += 200;
    // The hit after the jump in time marks this key as in use, so the pass takes from "worn"
    // alone.
    pool.TryHitCache("used");
    pool.Update();
    EXPECT_EQ(released.size(), 3u);  // (9 - 3) / 2
    pool.Update();
    EXPECT_EQ(released.size(), 3u) << "the next pass comes after mUpdateFrequency";
    for (int i = 0; i < 20; ++i) {
        // Each round tries one second too early and again just after the interval has passed. In
        // the end nine are released, exactly those of "worn".
        now += HardWareQuality::GetQualityInfo().mUpdateFrequency - 1;
        pool.Update();
        now += 2;
        pool.TryHitCache("used");
        pool.Update();
    }
    EXPECT_FALSE(pool.IsContainCacheInfo("worn"));
    EXPECT_EQ(released.size(), 9u);
}

TEST_F(SceneObjects, TheOwnerMayUseThePoolWhileItSheds) {
    // The callback needs the pool that it is being passed to, so it goes through a pointer set
    // once the pool exists.
    SceneObjectPool* self = nullptr;
    SceneObjectPool pool(
        [&](SceneObject* object) {
            released.push_back(object);
            // Clearing from within a clear must neither release an object twice nor miss one: six
            // go in and six come out.
            self->ClearAllCache();
        },
        80);
    self = &pool;
    fill(pool, "a", 3);
    fill(pool, "b", 3);
    pool.ClearAllCache();
    EXPECT_EQ(released.size(), 6u);
    EXPECT_EQ(pool.GetAllCacheCount(), 0);
}

class Lamp : public engine::Component, public IPooledObjSupporter {
public:
    int resets = 0;
    void Reset() override { ++resets; }
    static void describe(engine::Describe<Lamp>& c) { c.base<Component>(); }
};

TEST_F(SceneObjects, CarryPooledComponents) {
    SceneObject* parent = object();
    ComponentPool<Lamp> pool;
    pool.Initialize(2, 10, parent, "lamp");
    EXPECT_EQ(parent->transform().children().size(), 2u);
    Lamp* lamp = pool.RentObject();
    EXPECT_TRUE(lamp->object().active());
    EXPECT_EQ(lamp->name(), "lamp");
    pool.GiveBackObject(pool.KeyOf(lamp));
    EXPECT_FALSE(lamp->object().active());
    EXPECT_EQ(lamp->resets, 1);
    pool.Dispose();
    // Disposed objects leave their parent when the frame ends, so the children are counted after
    // that.
    engine::Objects::end_frame();
    EXPECT_TRUE(parent->transform().children().empty());
}

}  // namespace
