/*
 * Checks the containers under the UI toolkit: a list that may change while it is walked, a growing
 * buffer with an optional pool, and the geometry that widgets write to meshes. The pool and the
 * trimming rule are static switches, so the tests that turn them on expect them off at the start
 * and run their plain cases first.
 */
#include "tests/support/client_fixture.h"
#include "ui/toolkit/changing_list.h"
#include "ui/toolkit/ui_geometry.h"

namespace client {
namespace {

using testing::ElementsAre;
using Lists = ClientTest;

// The list is given a pointer to `place`, so its bookkeeping for a member lives in the member.
struct Member {
    int number = 0;
    ListPlace place = 0;
};

TEST_F(Lists, AChangingListSkipsWhoLeftAndKeepsItsOrder) {
    Member members[]{{0}, {1}, {2}, {3}, {4}};
    ChangingList<Member> list(&Member::place);
    for (int i = 0; i < 4; ++i) list.add(&members[i]);
    EXPECT_FALSE(list.add(&members[0]));

    std::vector<int> visited;
    const auto visit = [&](Member& member) {
        visited.push_back(member.number);
        // The changes happen while 1 is visited: 0 has been passed, 2 is still to come, 4 is new.
        // Sorting is refused during a walk.
        if (member.number != 1) return;
        list.remove(&members[0]);
        list.remove(&members[2]);
        list.add(&members[4]);
        EXPECT_FALSE(list.sort_by([](const Member& member) { return -member.number; }));
    };
    // 2 is skipped because it left before its turn, and 4 has to wait for a later walk.
    list.walk(visit);
    EXPECT_THAT(visited, ElementsAre(0, 1, 3));

    visited.clear();
    list.remove(&members[4]);
    // The list is now 1, 3. The visitor removes 0 and 2 again, which changes nothing, and adds 4,
    // which this kind of walk still reaches.
    list.walk_with_newcomers(visit);
    EXPECT_THAT(visited, ElementsAre(1, 3, 4));

    list.add(&members[0]);
    list.add(&members[2]);
    // Members with equal keys keep their order: 1, 3, 4, 0, 2 becomes 4, 0, 2, then 1, 3.
    list.sort_by([](const Member& member) { return member.number % 2; });
    EXPECT_THAT(list.members(),
                ElementsAre(members + 4, members, members + 2, members + 1, members + 3));
}

TEST_F(Lists, BuffersGrowInSteps) {
    const auto capacity_after = [](auto grow) {
        BetterList<int> list;
        grow(list);
        return list.capacity();
    };
    EXPECT_EQ(capacity_after([](auto& list) {
                  for (int i = 0; i < 37; ++i) list.Add(i);
              }),
              72);
    EXPECT_EQ(capacity_after([](auto& list) { list.AllocateMoreWithSize(36); }), 72);
    EXPECT_EQ(capacity_after([](auto& list) { list.MakeLargerThan(10); }), 4096);
    // 4096 slots can't hold 5000, so the next size is twice that.
    EXPECT_EQ(capacity_after([](auto& list) { list.MakeLargerThan(5000); }), 8192);
    const auto trim_ten = [](auto& list) {
        list.Append(10);
        list.Trim();
    };
    EXPECT_EQ(capacity_after(trim_ten), 10);
    // From here on a trim stops at 36 slots, even for ten items.
    UIHelper::betterListTrimNeverDown = true;
    EXPECT_EQ(capacity_after(trim_ten), 36);
    BetterList<int>::UsePool = true;
    // The same call gave 72 without the pool, so the switch has to come after that case.
    EXPECT_EQ(capacity_after([](auto& list) { list.AllocateMoreWithSize(36); }), 36);
}

TEST_F(Lists, ElementsKeepTheirOrder) {
    BetterList<int> list;
    // The value is the size before the insertion: 0, then 1 0, then 1 2 0. Index -1 appends 3, and
    // index 4, equal to the size, appends 4.
    for (const int index : {0, 0, 1, -1, 4}) list.Insert(index, list.size);
    EXPECT_THAT(list.view(), ElementsAre(1, 2, 0, 3, 4));
    EXPECT_TRUE(list.Remove(2));
    EXPECT_FALSE(list.Remove(2));
    // The list is added to itself, so the source may be regrown while it is read. 1 0 3 4 is
    // doubled, and the stable sort gives 0 4 0 4 1 3 1 3.
    list.AddRange(list);
    list.Sort([](int a, int b) { return a % 2 - b % 2; });
    EXPECT_EQ(list.Pop(), 3);
    EXPECT_THAT(BetterList(list).view(), ElementsAre(0, 4, 0, 4, 1, 3, 1));
}

TEST_F(Lists, ThePoolLendsBuffersAndDropsIdleOnesSlowly) {
    using List = BetterList<int>;
    List::UsePool = true;
    // All 31 lists live until the loop ends, so each needs a buffer of its own. The next line
    // borrows one of these and gives it back, which keeps the count at 31.
    for (List& list : std::vector<List>(31)) list.Add(1);
    List().Add(1);
    EXPECT_EQ(List::idle_buffers(36), 31u);
    List::Update();
    EXPECT_EQ(List::idle_buffers(36), 31u);
    // Idle buffers go only after time has passed: the next update drops ten of 31, the one after
    // it a single one.
    frame(4);
    List::Update();
    EXPECT_EQ(List::idle_buffers(36), 21u);
    List::Update();
    EXPECT_EQ(List::idle_buffers(36), 20u);
}

TEST_F(Lists, GeometryFillsShortChannelsWithZeros) {
    UIGeometry geometry;
    for (int i = 0; i < 2; ++i) {
        geometry.verts.Add(1, 2);
        geometry.uvs.Add(0, 0);
        geometry.cols.Add({});
    }
    // One entry for two vertices, so the second has to be filled up with zeros.
    geometry.uv2s.Add(5, 6);
    VertexLists merged;
    // Nothing is written before `ApplyTransform` has run, though the channels are filled.
    geometry.WriteToBuffers(merged);
    EXPECT_EQ(merged.cols.size, 0);

    geometry.ApplyTransform(engine::pose_matrix({10, 0, 0}, engine::kNoRotation, Vector3(2)));
    geometry.WriteToBuffers(merged, {.uv2 = true, .uv3 = true});
    // Vertex (1, 2) is doubled and moved by 10: (12, 4).
    EXPECT_EQ(merged.verts[1], Vector3(12, 4, 0));
    EXPECT_THAT(merged.uv2s.view(), ElementsAre(Vector2(5, 6), Vector2(0)));
    EXPECT_THAT(merged.uv3s.view(), ElementsAre(Vector4(0), Vector4(0)));
    EXPECT_EQ(merged.norms.size, 0);
}

}  // namespace
}  // namespace client
