/*
 * Checks who is reported as coming near a watcher and going away: through scripts, some of which
 * change the world from inside a callback, and against a plain model on random walks. The script
 * tests share Lua globals set up by `watch()`, which collect events until `heard()` takes them.
 * The model keeps its own things, pairs and events, is given the same deeds as the real object,
 * and must name the same ids after each update, in whatever order.
 */
#include "scene/aoi.h"

#include <list>
#include <random>

#include "tests/support/client_fixture.h"

namespace client {
namespace {

using engine::Vector2;

class AoiTest : public ClientTest {
public:
    // The hero stands at the origin. `heard()` gives what has come ("+") and gone since last asked,
    // and `on["+1"]` runs when NPC 1 comes.
    void watch() {
        // The hero is added as a watcher (true) and the NPCs as markers (false), all on the x
        // axis, so a distance is just a difference of x. Nothing is reported until a test calls
        // `SetEnable(true)`. Calling this again starts with empty `events` and `on`.
        lua(R"(
            aoi, Type, events, on = Aoi.GetInstance(), Aoi.AoiType, {}, {}
            function note(sign)
                return function(type, id)
                    assert(type == Type.NPC)
                    events[#events + 1] = sign .. id
                    if on[sign .. id] then on[sign .. id]() end
                end
            end
            function npc(id, x) return aoi:AddEntity(false, Type.NPC, id, Vector2(x or 0, 0)) end
            function go(id, x) aoi:EntityUpdate(id, Vector2(x, 0)) end
            function heard()
                local text = table.concat(events, " ")
                events = {}
                return text
            end
            aoi:RegisterEnterCallBack(Type.NPC, note("+"))
            aoi:RegisterLeaveCallBack(Type.NPC, note("-"))
            hero = aoi:AddEntity(true, Type.MainRole, 1, Vector2(0, 0))
        )");
    }
    // Runs the deed, one update and the reading of events in a single script, so callbacks fire
    // inside this call.
    std::string step(const std::string& before = {}) {
        return lua(before + " aoi:OnUpdate() return heard()");
    }
};

TEST_F(AoiTest, TheDriverTellsScriptsWhoComesAndGoes) {
    // The entry points are empty, so the updates in this test come from `frame()` alone and no
    // script calls `OnUpdate`.
    install_scripts({{"main.lua", R"(
        function start() end
        function OnCreateUiManager() end
        function update() end
        function OnNetRecv() end
        function Stop() end)"}});
    start_game();
    watch();
    // Each deed is followed by one frame and the events it must bring. With the hero at 0, NPC 1
    // at 19 is near, 2 at 25 is close enough to be watched, and 3 at 32 is neither. Moving to 6
    // leaves 2 at 19, so it comes. At 13 the hero has gone far enough for a full check: 1 at 500
    // leaves and 3, now 19 away, comes. With radii 5 and 15 that same 19 is too far. In the last
    // row -3 gets the handle 20000000 - 3 = 19999997.
    const std::pair<const char*, const char*> story[] = {
        {"near = npc(1, 19) npc(2, 25) npc(3, 32)", ""},
        {"aoi:SetEnable(true)", "+1"},
        {"go(hero, 6)", "+2"},  // hot, so a small step is enough
        {"go(near, 500)", ""},  // it stays while he stands
        {"go(hero, 10)", ""},
        {"npc(4, 0/0)", ""},
        {"go(npc(4), 11)", "+4"},
        {"go(hero, 13)", "-1 +3"},
        {"aoi:RegisterLeaveCallBackDelegate(Type.NPC, note('~')) aoi:SetRadis(Type.NPC, 5, 15)",
         "-3 ~3"},
        {"aoi:SetRadis(Type.NPC, -1, 1) aoi:SetRadis(Type.NPC, 1, 0/0) aoi:SetRadis(20, 0, 0)", ""},
        {"aoi:RegisterLeaveCallBack(Type.NPC, nil) go(hero, 9)", "~2"},
        {"assert(npc(10000001, 9) == near) assert(npc(-3, 9) == 19999997)", "+-3"},
    };
    for (const auto& [deed, events] : story) {
        lua(deed);
        frame();
        EXPECT_EQ(lua("heard()"), events) << deed;
    }
}

// Deleting the watcher reports no leaving, but it must release NPC 1, which it had taken, and NPC
// 2, which was 25 away and waiting. Were either still marked, the new watcher at 15, which is 10
// from both, would pass it over.
TEST_F(AoiTest, TheMarkersOfADeletedWatcherAreFreeAgain) {
    watch();
    EXPECT_EQ(step("aoi:SetEnable(true) npc(1, 5) npc(2, 25)"), "+1");
    EXPECT_EQ(step("aoi:DelEntity(Type.MainRole, 1)"), "");
    EXPECT_EQ(step("aoi:AddEntity(true, Type.MainRole, 1, Vector2(15, 0))"), "+1 +2");
}

// A deed runs inside the callback for NPC 1, while 2 and 3 are still to be reported. `at_first` is
// what that update reports in all, and `then` what the following one adds. A deleted NPC is no
// longer reported, and one added during the update has to wait for the next, even when 900 others
// are added with it.
TEST_F(AoiTest, CallbacksMayDoAnything) {
    const struct {
        const char *deed, *at_first, *then;
    } cases[] = {
        {"aoi:DelEntity(Type.NPC, 2)", "1 3", ""},
        {"aoi:DelEntity(Type.NPC, 1) aoi:DelEntity(Type.NPC, 2) aoi:DelEntity(Type.NPC, 3)", "1",
         ""},
        {"aoi:DelEntity(Type.MainRole, 1)", "1", ""},
        {"aoi:ClearAll()", "1", ""},
        {"aoi:OnUpdate()", "1 2 3", ""},
        {"for i = 100, 999 do npc(i, 1000) end npc(4, where)", "1 2 3", "+4"},
        {"aoi:DelEntity(Type.NPC, 2) npc(2, where)", "1 3", "+2"},
        {"aoi:RegisterEnterCallBack(Type.NPC, note('+')) collectgarbage()", "1 2 3", ""},
        {"Aoi.DestroyInstance()", "1 2 3", ""},
    };
    for (const std::string sign : {"+", "-"}) {
        for (const auto& [deed, at_first, then] : cases) {
            SCOPED_TRACE(sign + deed);
            // Each case needs a fresh instance, since deeds delete entities, replace callbacks or
            // destroy the instance itself.
            Aoi::DestroyInstance();
            watch();
            lua("aoi:SetEnable(true) npc(1, 1) npc(2, 2) npc(3, 3) where = 0");
            // For leaving, a first update lets the three come and discards their events. Then the
            // hero goes to 100, so all three are due to leave, and `where` follows him so that an
            // NPC added by the deed is near him in both rounds.
            if (sign == "-") step("aoi:OnUpdate() where = 100"), lua("go(hero, where)");
            std::string events = step("on['" + sign + "1'] = function() " + deed + " end");
            // Without the signs one expectation serves both rounds: "-1 -3" becomes "1 3".
            std::erase(events, sign[0]);
            EXPECT_EQ(events, at_first);
            EXPECT_EQ(step(), then);
        }
    }
}

// The rules, without any care for speed.
struct PlainAoi {
    // `last` is where the thing stood when it last counted as moved. A new thing starts as moved,
    // so the next step pairs it. `hot` means that a pair is waiting for it, `taken` that a watcher
    // has it in `interest`. `version` changes with the role of the thing and so outdates pairs
    // made before.
    struct Thing {
        int id;
        bool watcher;
        Vector2 at, last = at;
        int version = 0;
        bool moved = true, hot = false, taken = false;
        std::list<Thing*> interest{};
    };
    struct Pair {
        Thing *watcher, *marker;
        int watcher_version, marker_version;
    };
    std::list<Thing> things;
    std::list<Pair> pairs;  // newest first
    std::vector<int> events;

    static float apart(Vector2 a, Vector2 b) { return glm::dot(a - b, a - b); }
    Thing* find(int id) {
        const auto found = std::ranges::find(things, id, &Thing::id);
        return found == things.end() ? nullptr : &*found;
    }
    // Frees what the thing had taken, then drops every pointer to it from interests and pairs, and
    // erases the thing itself last. The lists of pointers rely on `std::list` keeping its elements
    // in place. No event is written.
    void remove(Thing* gone) {
        for (Thing* marker : gone->interest) marker->taken = false;
        for (Thing& thing : things) thing.interest.remove(gone);
        pairs.remove_if([&](const Pair& pair) {
            if (pair.watcher == gone) pair.marker->hot = false;
            return pair.watcher == gone || pair.marker == gone;
        });
        things.remove_if([&](const Thing& thing) { return &thing == gone; });
    }
    // A marker belongs to one watcher at a time, so a second watcher in reach adds neither an
    // interest nor an event.
    void enter(Thing* watcher, Thing* marker) {
        if (std::exchange(marker->taken, true)) return;
        watcher->interest.push_back(marker);
        events.push_back(marker->id);
    }
    void pair_up(const std::vector<Thing*>& watchers, const std::vector<Thing*>& markers) {
        for (Thing* w : watchers) {
            for (Thing* m : markers) {
                // Distances are squared: 400 is 20 units and 1000 about 31.6. At 25 units, 625
                // makes a pair that later steps check even when neither side counts as moved.
                if (apart(w->at, m->at) < 400) {
                    enter(w, m);
                } else if (apart(w->at, m->at) < 1000) {
                    m->hot = true;
                    pairs.push_front({w, m, w->version, m->version});
                }
            }
        }
    }
    void step() {
        pairs.remove_if([&](const Pair& p) {
            const float distance = apart(p.watcher->at, p.marker->at);
            const bool stale = p.watcher->version != p.watcher_version ||
                               p.marker->version != p.marker_version || p.marker->taken;
            // A waiting pair stays while its squared distance is from 400 to 1000. Otherwise it
            // goes, and the marker cools down; it enters first if it is now nearer and the pair is
            // not stale.
            if (!stale && distance >= 400 && distance <= 1000) return false;
            if (!stale && distance < 400) enter(p.watcher, p.marker);
            p.marker->hot = false;
            return true;
        });
        for (Thing& watcher : things) {
            watcher.interest.remove_if([&](Thing* marker) {
                // Leaving needs more than 24 units (576), though coming needs less than 20, so
                // someone at the edge does not flicker. It is checked only for a watcher that has
                // moved: a marker that walks away stays until then.
                if (!watcher.moved || apart(watcher.at, marker->at) <= 576) return false;
                marker->taken = false;
                events.push_back(-marker->id);
                return true;
            });
        }
        std::vector<Thing*> watchers[2], markers[2];
        for (Thing& thing : things) {
            // Skipped markers keep their `moved` flag, because the exchange below is not reached,
            // so they are paired once they are free. The flags are cleared only here, since the
            // check for leaving above still needs them.
            if (!thing.watcher && (thing.hot || thing.taken)) continue;
            (thing.watcher ? watchers : markers)[std::exchange(thing.moved, false)].push_back(
                &thing);
        }
        // Index 1 holds what has moved and 0 what has not. Two that stood still are not compared,
        // as nothing between them has changed.
        pair_up(watchers[0], markers[1]);
        pair_up(watchers[1], markers[0]);
        pair_up(watchers[1], markers[1]);
    }
};

// The seed is fixed, so a failing round can be repeated. Ids 1 to 5 start as watchers, and ids up
// to 10 may change their role.
TEST_F(AoiTest, FollowsTheRulesOnRandomWalks) {
    Aoi& aoi = Aoi::Instance();
    PlainAoi plain;
    std::vector<int> events;
    aoi.RegisterEnterCallBackDelegate(AoiType::Door,
                                      [&](AoiType, int id) { events.push_back(id); });
    aoi.RegisterLeaveCallBackDelegate(AoiType::Door,
                                      [&](AoiType, int id) { events.push_back(-id); });
    aoi.SetEnable(true);

    std::mt19937 dice(7);
    // Gives whole numbers from -reach to reach on both axes; for 7, a draw of 0 to 14 minus 7.
    // Whole coordinates keep the model's squared distances exact.
    const auto within = [&](unsigned reach) {
        const float x = float(dice() % (2 * reach + 1)), y = float(dice() % (2 * reach + 1));
        return Vector2(x, y) - float(reach);
    };
    std::size_t told = 0;
    for (int round = 0; round < 1500; ++round) {
        for (int deed = 0; deed < 25; ++deed) {
            const int id = 1 + int(dice() % 50), key = 30'000'000 + id;
            PlainAoi::Thing* const thing = plain.find(id);
            const auto luck = dice() % 60;
            if (!thing) {
                plain.things.push_back({id, id <= 5, within(50)});
                aoi.AddEntity(id <= 5, AoiType::Door, id, plain.things.back().at);
            } else if (luck == 0) {
                plain.remove(thing);
                aoi.DelEntity(AoiType::Door, id);
            } else if (luck == 1 && id <= 10) {
                // Flips the role in the model and passes the new value on. The raised version then
                // makes the model drop pairs formed under the old role.
                aoi.ChangeType(key, thing->watcher = !thing->watcher);
                ++thing->version;
            } else {
                aoi.EntityUpdate(key, thing->at += within(7));
                // One walk covers at most 7 * 7 + 7 * 7 = 98, so it takes at least two to get past
                // 100 and count as moved.
                if (plain.apart(thing->at, thing->last) <= 100) continue;
                thing->last = thing->at;
                thing->moved = true;
            }
        }
        aoi.OnUpdate();
        plain.step();
        told += events.size();
        ASSERT_THAT(std::exchange(events, {}),
                    testing::UnorderedElementsAreArray(std::exchange(plain.events, {})))
            << round;
    }
    // Guards against a run in which both sides agree merely because nothing happens.
    EXPECT_GT(told, 1000u);
}

}  // namespace
}  // namespace client
