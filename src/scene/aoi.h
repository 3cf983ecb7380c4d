// `Aoi`, the area of interest: tells scripts when a thing comes near a watcher, and when it is far
// again.
//
//     local aoi, Type = Aoi.GetInstance(), Aoi.AoiType
//     aoi:SetRadis(Type.NPC, 6, 8)
//     aoi:RegisterEnterCallBack(Type.NPC, function(type, typeId) show_name(typeId) end)
//     hero = aoi:AddEntity(true, Type.MainRole, 1, Vector2(x, z))
//     aoi:AddEntity(false, Type.NPC, 17, Vector2(3, 40))
//     aoi:SetEnable(true)
//     aoi:EntityUpdate(hero, Vector2(x, z))            -- whenever he moves
//
// Radii and callbacks are those of the marker's type, and a marker is in the interest of one
// watcher at most. To stay cheap, the step looks only at those who have gone farther than half the
// smallest enter radius, and at markers that are nearly inside ("hot"). So a marker leaves only
// when its watcher moves, however far it goes itself.
//
// Callbacks run inside `OnUpdate` and may call anything: whom they delete hears no more, whom they
// add takes part from the next step. Deleting calls nobody. Main thread.
#pragma once

#include <array>
#include <functional>
#include <map>
#include <memory>
#include <unordered_map>
#include <vector>

#include "core/singleton.h"
#include "engine/lua/values.h"
#include "engine/math.h"

namespace client {

enum class AoiType : int {
    MainRole = 1,
    NPC,
    Door,
    SceneEffect,
    ScenePrefab,
    ThreeDSound,
    AiModelTriggerNear,
    AiModelTriggerMiddel,
    SceneEffectFar,
    AoiCount,
};

class Aoi : public Singleton<Aoi> {
public:
    using aoiDelegate = std::function<void(AoiType type, int typeId)>;

    ~Aoi();

    void SetEnable(bool flag) { mEnabled = flag; }

    // At first 20 and 24. Ignored for a radius that is negative or no number, or a type above 19.
    void SetRadis(AoiType type, float enterRadis, float leaveRadis);

    // Gives its id. One that is there already stays as it is; that includes another whose `typeId`
    // differs by a multiple of 10,000,000.
    int AddEntity(bool isWatcher, AoiType type, int typeId, engine::Vector2 pos);
    void DelEntity(AoiType type, int typeId);  // a watcher's markers are free again
    void EntityUpdate(int id, engine::Vector2 pos);
    void ChangeType(int id, bool isWatcher);
    void ClearAll();  // callbacks, radii and the switch stay

    // A type has one of each; the function is called before the delegate.
    void RegisterEnterCallBack(AoiType type, engine::LuaFunction cb);
    void RegisterLeaveCallBack(AoiType type, engine::LuaFunction cb);
    void RegisterEnterCallBackDelegate(AoiType type, aoiDelegate dg);
    void RegisterLeaveCallBackDelegate(AoiType type, aoiDelegate dg);

    void OnUpdate();  // the driver's; does nothing inside a callback

    static void describe(engine::Describe<Aoi>& c);

private:
    friend class Singleton<Aoi>;
    Aoi();

    enum Mode : int {
        Move = 1,      // has moved since it was last sorted
        Hot = 2,       // a marker in a hot pair
        Interest = 4,  // a marker in a watcher's interest
    };
    struct Entity;
    struct EntityPair {
        Entity *watcher, *marker;
        int watcherVersion, markerVersion;
    };
    struct SquaredRadii {
        float enter = 0, leave = 0, hot = 0;
    };
    // What tells at a glance that a free marker is too far.
    struct Candidate {
        engine::Vector2 position;
        float hot;
        std::uint32_t index;
    };
    struct Listener {
        engine::LuaFunction function;
        aoiDelegate delegate;
    };
    using Listeners = std::map<AoiType, Listener>;

    Entity* find(int id) const;
    const SquaredRadii& radii(AoiType type) const;
    void sweep();

    void FlushPair();
    bool stays_hot(const EntityPair& pair);
    void FlushInterestEntity();
    void DistributeEntity(std::size_t count);
    void GenPairList(const std::vector<Entity*>& watchers, const std::vector<Candidate>& markers);
    void GenPair(Entity& watcher, Entity& marker);
    void AddToInterestList(Entity& watcher, Entity& marker);
    static void tell(const Listeners& listeners, const Entity& marker);

    bool mEnabled = false;
    bool stepping_ = false;
    float mMinEnterRadis;
    std::array<SquaredRadii, 20> radii_;
    Listeners entering_, leaving_;

    // In the order they were added. Deleted ones stay here and in all lists until the next `sweep`,
    // which never runs inside a step.
    std::vector<std::unique_ptr<Entity>> entities_;
    std::unordered_map<int, Entity*> mEntityMap;
    std::vector<Entity*> interested_;  // those that have had a marker in their interest
    std::vector<EntityPair> mHotEntityPair;

    std::vector<Entity*> mStaticWatcher, mMoveWatcher;
    std::vector<Candidate> mStaticMarker, mMoveMarker;
};

}  // namespace client
