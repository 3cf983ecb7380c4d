/*
 * Pairs watchers with markers by squared distance and calls the listeners of a marker's type when
 * it comes in or gets out. Adding and moving only record positions and flags; `OnUpdate` does the
 * work. It first settles the hot pairs and the interests it has, then sorts the free entities into
 * moved and still ones and compares those lists. Hot pairs and interests hold bare pointers, so
 * `sweep` clears them of deleted entities before it frees any.
 */
#include "scene/aoi.h"

#include <algorithm>

#include "engine/object/describe.h"

namespace client {
namespace {

using engine::Vector2;

constexpr float kDefaultEnterRadis = 20, kDefaultLeaveRadis = 24;
// With an enter radius of 20 the square is 400: a marker is hot below 1000, about 31.6 away, and a
// move counts beyond 100, so 10 away.
constexpr float kHotFactor = 2.5f, kMoveFactor = 0.25f;  // of the squared enter radius
constexpr int kIdsOfAType = 10'000'000;

float Dist(Vector2 a, Vector2 b) {
    const float x = a.x - b.x, y = a.y - b.y;
    return x * x + y * y;
}

// `NPC` is 2, so its `typeId` 17 becomes 20,000,017. The sum is unsigned, since a large type would
// overflow an `int`.
int CreateId(AoiType type, int typeId) {
    return int(std::uint32_t(typeId % kIdsOfAType) + std::uint32_t(type) * kIdsOfAType);
}

}  // namespace

struct Aoi::Entity {
    AoiType type;
    int typeId;
    bool isWatcher;
    Vector2 curPos;
    Vector2 lastPos = curPos;  // where it last counted as moved
    int version = 0;           // rises when it turns from watcher to marker, or back
    int mode = Move;
    bool deleted = false;
    // Set once the watcher is in `interested_` and not taken back, so it is never listed twice.
    bool interested = false;
    std::vector<Entity*> interest{};
};

Aoi::Aoi() : mMinEnterRadis(kDefaultEnterRadis) {
    for (int type = int(AoiType::MainRole); type <= int(AoiType::AoiCount); ++type) {
        SetRadis(AoiType(type), kDefaultEnterRadis, kDefaultLeaveRadis);
    }
}

// Stands here because `unique_ptr` needs the complete `Entity` to delete it.
Aoi::~Aoi() = default;

// ---- Radii and callbacks ----

void Aoi::SetRadis(AoiType type, float enterRadis, float leaveRadis) {
    // Put this way round, the test refuses NaN as well. A negative type turns into a huge index
    // and is refused too.
    if (!(enterRadis >= 0 && leaveRadis >= 0) || std::size_t(type) >= radii_.size()) return;
    const float enter = enterRadis * enterRadis;
    radii_[std::size_t(type)] = {enter, leaveRadis * leaveRadis, enter * kHotFactor};
    mMinEnterRadis = std::min(mMinEnterRadis, enterRadis);
    // Makes the next step test the watchers' interests and the free markers against the new radii.
    for (const auto& entity : entities_) {
        if (entity->isWatcher) entity->mode |= Move;
    }
}

const Aoi::SquaredRadii& Aoi::radii(AoiType type) const {
    constexpr float kEnter = kDefaultEnterRadis * kDefaultEnterRadis;
    static constexpr SquaredRadii kDefault{kEnter, kDefaultLeaveRadis * kDefaultLeaveRadis,
                                           kEnter * kHotFactor};
    return std::size_t(type) < radii_.size() ? radii_[std::size_t(type)] : kDefault;
}

void Aoi::RegisterEnterCallBack(AoiType type, engine::LuaFunction cb) {
    entering_[type].function = std::move(cb);
}
void Aoi::RegisterLeaveCallBack(AoiType type, engine::LuaFunction cb) {
    leaving_[type].function = std::move(cb);
}
void Aoi::RegisterEnterCallBackDelegate(AoiType type, aoiDelegate dg) {
    entering_[type].delegate = std::move(dg);
}
void Aoi::RegisterLeaveCallBackDelegate(AoiType type, aoiDelegate dg) {
    leaving_[type].delegate = std::move(dg);
}

void Aoi::tell(const Listeners& listeners, const Entity& marker) {
    const auto found = listeners.find(marker.type);
    if (found == listeners.end()) return;
    // Copies, since either may register its successor.
    if (const auto function = found->second.function) function.call(marker.type, marker.typeId);
    // The function may just have deleted the marker. Its memory lasts, as `sweep` frees nothing
    // during a step.
    if (marker.deleted) return;
    if (const auto delegate = found->second.delegate) delegate(marker.type, marker.typeId);
}

// ---- Entities ----

Aoi::Entity* Aoi::find(int id) const {
    const auto found = mEntityMap.find(id);
    return found == mEntityMap.end() ? nullptr : found->second;
}

int Aoi::AddEntity(bool isWatcher, AoiType type, int typeId, Vector2 pos) {
    const int id = CreateId(type, typeId);
    if (find(id)) return id;
    entities_.push_back(std::make_unique<Entity>(Entity{type, typeId, isWatcher, pos}));
    mEntityMap[id] = entities_.back().get();
    return id;
}

void Aoi::DelEntity(AoiType type, int typeId) {
    const auto taken = mEntityMap.extract(CreateId(type, typeId));
    if (!taken) return;
    taken.mapped()->deleted = true;
    // Of 10 entities, the sixth deletion leaves 4 in the map, and 10 > 8 sweeps.
    if (entities_.size() > 2 * mEntityMap.size()) sweep();  // no step may come for long
}

void Aoi::ClearAll() {
    for (const auto& entity : entities_) entity->deleted = true;
    mEntityMap.clear();
    sweep();
}

void Aoi::sweep() {
    // Deleted entities are gone from the map but not from `entities_`, so equal sizes mean there
    // is nothing to free. During a step the loops still hold pointers and indices, so the work
    // waits for the next one.
    if (stepping_ || entities_.size() == mEntityMap.size()) return;
    std::erase_if(mHotEntityPair, [](const EntityPair& pair) {
        if (pair.watcher->deleted) pair.marker->mode &= ~Hot;
        return pair.watcher->deleted || pair.marker->deleted;
    });
    std::erase_if(interested_, [](Entity* watcher) {
        std::erase_if(watcher->interest, [&](Entity* marker) {
            if (watcher->deleted) marker->mode &= ~Interest;
            return marker->deleted;
        });
        return watcher->deleted;
    });
    std::erase_if(entities_, [](const auto& entity) { return entity->deleted; });
}

void Aoi::EntityUpdate(int id, Vector2 pos) {
    Entity* const entity = find(id);
    if (!entity) return;
    entity->curPos = pos;
    // Also away from no number at all.
    if (!(Dist(pos, entity->lastPos) <= mMinEnterRadis * mMinEnterRadis * kMoveFactor)) {
        // Left alone by short moves, so that they add up. With a smallest radius of 20, a move of
        // 6 gives 36 and doesn't count; another 6 the same way gives 144, which is over 100.
        entity->lastPos = pos;
        entity->mode |= Move;
    }
}

void Aoi::ChangeType(int id, bool isWatcher) {
    // The new version voids the hot pairs it is in; `FlushPair` drops them at the next step.
    Entity* const entity = find(id);
    if (entity && std::exchange(entity->isWatcher, isWatcher) != isWatcher) ++entity->version;
}

// ---- The step ----

void Aoi::OnUpdate() {
    if (!mEnabled || stepping_) return;
    const auto alive = shared();  // a callback may destroy the instance
    sweep();
    stepping_ = true;
    // Taken before any callback can run, so entities added by one are left unsorted and keep their
    // `Move` for the next step.
    const std::size_t count = entities_.size();
    FlushPair();
    FlushInterestEntity();
    DistributeEntity(count);
    // Still watchers and still markers are not compared with each other, as neither side has been
    // marked as moved since it was last sorted.
    GenPairList(mStaticWatcher, mMoveMarker);
    GenPairList(mMoveWatcher, mStaticMarker);
    GenPairList(mMoveWatcher, mMoveMarker);
    stepping_ = false;
}

// Goes from the newest pair back: if a marker is inside for several watchers, the newest pair's
// gets it, and the others fall away because `Interest` is set. Callbacks can't change this list,
// so dropped pairs are only emptied here and erased together afterwards.
void Aoi::FlushPair() {
    for (auto pair = mHotEntityPair.rbegin(); pair != mHotEntityPair.rend(); ++pair) {
        if (!stays_hot(*pair)) std::exchange(pair->marker, nullptr)->mode &= ~Hot;
    }
    std::erase_if(mHotEntityPair, [](const EntityPair& pair) { return !pair.marker; });
}

// With radii of 20 and 24, a marker 19 away (361 < 400) enters and its pair ends, one 25 away
// (625) stays hot, and one 32 away (1024 > 1000) is dropped.
bool Aoi::stays_hot(const EntityPair& pair) {
    Entity &watcher = *pair.watcher, &marker = *pair.marker;
    if (watcher.deleted || marker.deleted || marker.mode & Interest) return false;
    if (watcher.version != pair.watcherVersion || marker.version != pair.markerVersion)
        return false;
    const float distance = Dist(watcher.curPos, marker.curPos);
    if (distance < radii(marker.type).enter) {
        AddToInterestList(watcher, marker);
        return false;
    }
    return !(distance > radii(marker.type).hot);
}

// Has to run before `DistributeEntity`, which clears `Move`. A marker let go here is free in the
// same step and meets its watcher again: with the default radii, one 25 away leaves (625 > 576)
// and is hot at once. Between 20 and 24 nothing changes, so a marker on the edge doesn't flicker.
void Aoi::FlushInterestEntity() {
    for (Entity* const watcher : interested_) {
        if (!(watcher->mode & Move)) continue;
        for (Entity* const marker : watcher->interest) {
            if (watcher->deleted || marker->deleted) continue;
            if (Dist(watcher->curPos, marker->curPos) > radii(marker->type).leave) {
                marker->mode &= ~Interest;
                tell(leaving_, *marker);
            }
        }
        std::erase_if(watcher->interest, [](Entity* marker) { return !(marker->mode & Interest); });
    }
}

void Aoi::DistributeEntity(std::size_t count) {
    mStaticWatcher.clear();
    mMoveWatcher.clear();
    mStaticMarker.clear();
    mMoveMarker.clear();
    for (std::uint32_t i = 0; i < count; ++i) {
        Entity& entity = *entities_[i];
        const bool moved = entity.mode & Move;
        if (entity.isWatcher) {
            (moved ? mMoveWatcher : mStaticWatcher).push_back(&entity);
        } else if (entity.mode & (Hot | Interest)) {
            // Skips the clearing of `Move` below, so a marker that moved while it was held counts
            // as moved once it is free, and meets still watchers too.
            continue;
        } else {
            (moved ? mMoveMarker : mStaticMarker)
                .push_back({entity.curPos, radii(entity.type).hot, i});
        }
        entity.mode &= ~Move;
    }
}

void Aoi::GenPairList(const std::vector<Entity*>& watchers, const std::vector<Candidate>& markers) {
    for (Entity* const watcher : watchers) {
        const Vector2 place = watcher->curPos;
        for (const Candidate& marker : markers) {
            // Uses the copied positions, so that most markers are passed over without touching
            // their entities. `GenPair` measures again, since a callback may have moved either one
            // meanwhile.
            if (Dist(place, marker.position) < marker.hot) [[unlikely]] {
                GenPair(*watcher, *entities_[marker.index]);
            }
        }
    }
}

void Aoi::GenPair(Entity& watcher, Entity& marker) {
    if (watcher.deleted || marker.deleted) return;
    if (Dist(watcher.curPos, marker.curPos) < radii(marker.type).enter) {
        AddToInterestList(watcher, marker);
    } else {
        // The marker may already be in another watcher's interest from earlier in this step; the
        // next `FlushPair` then drops this pair.
        marker.mode |= Hot;
        mHotEntityPair.push_back({&watcher, &marker, watcher.version, marker.version});
    }
}

void Aoi::AddToInterestList(Entity& watcher, Entity& marker) {
    if (marker.mode & Interest) return;
    marker.mode |= Interest;
    watcher.interest.push_back(&marker);
    if (!std::exchange(watcher.interested, true)) interested_.push_back(&watcher);
    // Comes last, when flag and lists are complete: if the callback deletes either one, `sweep`
    // finds and undoes the entry.
    tell(entering_, marker);
}

void Aoi::describe(engine::Describe<Aoi>& c) {
    using enum AoiType;
    c.base<Singleton<Aoi>>()
        .constant("Move", int(Move))
        .constant("Hot", int(Hot))
        .constant("Interest", int(Interest))
        .enumeration<AoiType>("AoiType", {{"MainRole", MainRole},
                                          {"NPC", NPC},
                                          {"Door", Door},
                                          {"SceneEffect", SceneEffect},
                                          {"ScenePrefab", ScenePrefab},
                                          {"ThreeDSound", ThreeDSound},
                                          {"AiModelTriggerNear", AiModelTriggerNear},
                                          {"AiModelTriggerMiddel", AiModelTriggerMiddel},
                                          {"SceneEffectFar", SceneEffectFar},
                                          {"AoiCount", AoiCount}})
        .function<&Aoi::SetEnable>("SetEnable", "flag")
        .function<&Aoi::SetRadis>("SetRadis", "type, enterRadis, leaveRadis")
        .function<&Aoi::AddEntity>("AddEntity", "isWatcher, type, typeId, pos")
        .function<&Aoi::DelEntity>("DelEntity", "type, typeId")
        .function<&Aoi::EntityUpdate>("EntityUpdate", "id, pos")
        .function<&Aoi::ChangeType>("ChangeType", "id, isWatcher")
        .function<&Aoi::RegisterEnterCallBack>("RegisterEnterCallBack",
                                               "type, cb(type: integer, typeId: integer)")
        .function<&Aoi::RegisterLeaveCallBack>("RegisterLeaveCallBack",
                                               "type, cb(type: integer, typeId: integer)")
        .function<&Aoi::RegisterEnterCallBackDelegate>("RegisterEnterCallBackDelegate",
                                                       "type, dg(type, id)")
        .function<&Aoi::RegisterLeaveCallBackDelegate>("RegisterLeaveCallBackDelegate",
                                                       "type, dg(type, id)")
        .function<&Aoi::ClearAll>("ClearAll")
        .function<&Aoi::OnUpdate>("OnUpdate");
}

}  // namespace client
