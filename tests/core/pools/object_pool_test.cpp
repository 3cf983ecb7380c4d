/*
 * Exercises the pool that lends objects and takes them back by integer key. The tests rent an
 * object, ask for its key, return it or kick it out, and then compare the pool's counts with
 * Record::alive, the number of records that really exist. Messages are read from the log fixture,
 * which has to be told to record them first. A second kind of pool hands out handles that can
 * expire, to show that keys follow the object and not its address.
 */
#include "core/pools/object_pool.h"

#include <gmock/gmock.h>

#include <memory>
#include <stdexcept>

#include "tests/core/log/vlog_fixture.h"

namespace client {
namespace {

using testing::ElementsAre;

struct Record final : IPooledObjSupporter {
    Record() {
        // Throwing before the count goes up keeps it right, as no destructor runs for an object
        // whose constructor threw.
        if (fail) throw std::runtime_error("no room");
        ++alive;
    }
    ~Record() { --alive; }
    void Reset() override { value = 0; }

    int value = 0;
    static inline int alive = 0;
    static inline bool fail = false;
};

class ObjectPoolTest : public VLogTest {
protected:
    // Rents `count` objects and gives them all back.
    void churn(int count) {
        std::vector<int> keys;
        for (int i = 0; i < count; ++i) keys.push_back(pool.KeyOf(pool.RentObject()));
        for (const int key : keys) pool.GiveBackObject(key);
    }

    ObjectPool<Record> pool;
};

TEST_F(ObjectPoolTest, LendsTheLastReturnedObjectAfterItsReset) {
    // Zeros are raised to one, so a record is ready at once. A second Initialize is refused and
    // changes neither figure.
    EXPECT_TRUE(pool.Initialize(0, 0));
    EXPECT_FALSE(pool.Initialize(9, 9));
    EXPECT_EQ(pool.TotalObjCount(), 1);
    EXPECT_EQ(pool.ShrinkPoint(), 1);

    Record* const record = pool.RentObject();
    record->value = 7;
    // The single idle record is already lent, so this rent has to make another one.
    EXPECT_NE(pool.RentObject(), record);
    const int key = pool.KeyOf(record);
    EXPECT_EQ(pool.GetObjByKey(key), record);
    pool.GiveBackObject(key);
    EXPECT_EQ(pool.RentObject(), record);
    EXPECT_EQ(record->value, 0);
}

TEST_F(ObjectPoolTest, ShrinksToHalfItsPointOrItsMinimum) {
    struct Case {
        int minimum, rented, left_idle;
    };
    // Returning 40 objects stays within the shrink point of 40. With 41 the pool falls to 19, just
    // under half the point, unless the minimum of 30 holds it higher.
    for (const auto& [minimum, rented, left_idle] : {Case{5, 40, 40}, {5, 41, 19}, {30, 41, 30}}) {
        ObjectPool<Record> shrinking;
        shrinking.Initialize(minimum, 40);
        std::vector<int> keys;
        for (int i = 0; i < rented; ++i) keys.push_back(shrinking.KeyOf(shrinking.RentObject()));
        for (const int key : keys) shrinking.GiveBackObject(key);
        EXPECT_EQ(shrinking.IdleObjCount(), left_idle) << minimum << ", " << rented;
        EXPECT_EQ(shrinking.TotalObjCount(), left_idle);
        // The fixture's own pool is never initialised here, so the static count covers the records
        // of this round's pool alone.
        EXPECT_EQ(Record::alive, left_idle);
    }
    EXPECT_EQ(Record::alive, 0);
}

TEST_F(ObjectPoolTest, ForgetsWhatIsKickedOutOrDisposedOf) {
    record_hooks();
    pool.Initialize(2, 10);
    Record* const record = pool.RentObject();
    const int key = pool.KeyOf(record);
    pool.GiveBackObject(key);
    // Returning the same key twice must be reported and must not add a second idle entry.
    pool.GiveBackObject(key);
    EXPECT_THAT(echoed, ElementsAre("ObjectPool GiveBackObject failed, check object had been "
                                    "destroyed multiply times or not. key=" +
                                    std::to_string(key) + ", type=Record"));
    pool.KickOutObjectFromPool(key);
    pool.GiveBackObject(key);
    EXPECT_EQ(pool.GetObjByKey(key), nullptr);
    EXPECT_EQ(pool.KeyOf(record), pool.kNoKey);
    EXPECT_EQ(pool.IdleObjCount(), 1);

    const int lent = pool.KeyOf(pool.RentObject());
    pool.Dispose();
    // Disposal also destroys the record that is still lent; its key, returned afterwards, must not
    // bring it back into the counts.
    EXPECT_EQ(Record::alive, 0);
    pool.GiveBackObject(lent);
    EXPECT_EQ(pool.TotalObjCount(), 0);
    EXPECT_NE(pool.RentObject(), nullptr);
}

// Holds on to objects that end elsewhere, each of which leaves its place to the next.
struct Guest {
    // The address is the same for one guest after another, so the expiry of the weak pointer is
    // what tells that a guest has gone.
    Record* place;
    std::weak_ptr<void> stay;
    explicit operator bool() const { return !stay.expired(); }
    Record* get() const { return stay.lock() ? place : nullptr; }
};
struct GuestPool : ObjectPool<Record, Guest> {
    Record place;
    std::shared_ptr<void> stay;
    Guest make() override {
        // A new token replaces the old one, which ends the previous guest as well.
        stay = std::make_shared<int>();
        return {&place, stay};
    }
};

TEST_F(ObjectPoolTest, TellsApartWhatLivedInTheSamePlace) {
    GuestPool guests;
    guests.Initialize(1, 10);
    const int first = guests.KeyOf(guests.RentObject());
    // Ends the first guest while it is lent. Nothing is idle, so the next rent makes a second
    // guest at the same address, and it needs a key of its own.
    guests.stay.reset();
    const int second = guests.KeyOf(guests.RentObject());
    EXPECT_NE(first, second);
    EXPECT_EQ(guests.GetObjByKey(first), nullptr);
    guests.KickOutObjectFromPool(second);
    guests.KickOutObjectFromPool(first);
    EXPECT_EQ(guests.TotalObjCount(), 0);
}

TEST_F(ObjectPoolTest, ReportsAnObjectThatCannotBeMade) {
    record_hooks();
    pool.Initialize(1, 1);
    pool.RentObject();
    // The only record is lent, so the next rent must construct one and fails. The flag is static
    // and has to be cleared again for later tests.
    Record::fail = true;
    EXPECT_EQ(pool.RentObject(), nullptr);
    Record::fail = false;
    EXPECT_THAT(echoed,
                ElementsAre("Object Type:Record -> (Current:1 /Idle:0)",
                            "ObjectPool: Record create instance failed!!!!!, ex = no room"));
}

}  // namespace
}  // namespace client
