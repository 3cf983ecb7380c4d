/*
 * Loads stories from bundles, copies their root objects into the scene and plays their cutscenes
 * one after the other. `LoadCinema` returns before the story is there, so actors, cameras and
 * parents are bound from its callback on, by paths below the root loaded last. `mCurIndex` points
 * into the queue that the loaded stories share; each finished cutscene moves it on. After the last
 * one, `onComplete` is called and the stories are destroyed.
 */
#include "effects/story/cinema_cutscene_mgr.h"

#include "core/log/vlog.h"
#include "core/util/util.h"
#include "effects/story/cinema_effects_control.h"
#include "engine/audio/audio_source.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "engine/sequencer/cutscene.h"
#include "engine/sequencer/cutscene_items.h"
#include "model/model_data.h"
#include "resources/loading/batch_manager.h"
#include "resources/loading/load_clip.h"

namespace client {
namespace {

using engine::Cutscene;
using engine::LuaFunction;
using engine::Ref;
using engine::SceneObject;

// `take` isn't called when the bundle is missing or damaged, which is logged.
template <typename Take>
void load_bundle(std::string batch_name, const std::string& path, Take take) {
    BatchManager& loads = BatchManager::Instance();
    const auto loaded = [take](WWWLoaderBatch done) {
        // One loader is added to the batch below, so the first in the queue is the one asked for.
        if (done.CheckBatchValid()) take(*done.dependentLoaderQueue()[0]);
    };
    WWWLoaderBatch batch =
        loads.CreateBatchLoader(std::move(batch_name), loaded, {.patient = for_good});
    loads.AddDependentLoaderToBatch(batch, path, DownloadPRI_Common);
    batch.CmpInsertElementToBatch();
}

}  // namespace

// The effect control exists from the start, so callbacks can be set before a story is loaded.
CinemaCutsceneMgr::CinemaCutsceneMgr() : mEffectControl(std::make_shared<CinemaEffectsControl>()) {}

// ---- Loading ----

void CinemaCutsceneMgr::LoadCinema(const std::string& name, LuaFunction callback) {
    const std::string path = Util::NormalizePath(Util::GetAssetPath("story/" + name + ".kessab"));
    // The bundle and the object in it share the name: "intro" is looked up in
    // "story/intro.kessab". `self` keeps the manager alive until loading is over, which needs it
    // to be owned by a `shared_ptr`.
    load_bundle("CinemaLoader", path,
                [self = shared_from_this(), name, callback](WWWLoader& loader) {
                    const auto* const original = loader.Load<SceneObject>(name);
                    if (!original)
                        return VLog::LogError("{0} holds no story named {1}", loader.url(), name);
                    SceneObject* const root = engine::copy(original);
                    // Comes before the callback, so that a script can already bind actors and
                    // cameras of this root in it.
                    self->take_in(*root);
                    callback.call(root);
                });
}

void CinemaCutsceneMgr::take_in(SceneObject& root) {
    root.keep_across_scenes();
    roots_.push_back(&root);
    // What a script has destroyed would never end, and hold up this story.
    while (mCurIndex < mCutscenes.size() && !current()) {
        mCutscenes.erase(mCutscenes.begin() + std::ptrdiff_t(mCurIndex));
    }
    // The names run "Cutscene", "Cutscene2", "Cutscene3", and the first gap ends the search:
    // without a "Cutscene2", a "Cutscene3" isn't taken in. `find` searches the newest root, so
    // `roots_` must have it by now.
    for (int i = 1;; ++i) {
        const SceneObject* const child = find(i == 1 ? "Cutscene" : format("Cutscene{0}", i));
        if (!child) break;
        auto* const cutscene = child->component<Cutscene>();
        if (!cutscene) {
            VLog::LogError("Cutscene do not have cutscene component, {0}", child->name());
            break;
        }
        cutscene->prepare();
        cutscene->finished.add([self = shared_from_this(), cutscene] {
            // A cutscene that finishes out of turn must not move the index on. `self` keeps the
            // manager alive for as long as this handler exists.
            if (self->current() == cutscene) self->CutsceneFinished();
        });
        mCutscenes.push_back(cutscene);
    }
    mEffectControl->Init(root);
}

void CinemaCutsceneMgr::LoadCinemaAudio(std::string_view source, std::string_view clipName) {
    const Ref<engine::AudioSource> speaker = find<engine::AudioSource>(source);
    if (!speaker || clipName.empty()) return;
    load_bundle("LoadCinemaAudio", Util::GetAssetPath(format("{0}.kessab", clipName)),
                [speaker, name = std::string(clip_name_of(clipName))](WWWLoader& loader) {
                    // The speaker may have been destroyed with its story while the clip was
                    // loading, so it is tested again.
                    auto* const clip = speaker ? loader.Load<engine::AudioClip>(name) : nullptr;
                    if (!clip) return;
                    clip->load_data();
                    speaker->set_clip(clip);
                });
}

// ---- Binding ----

SceneObject* CinemaCutsceneMgr::find(std::string_view path) const {
    // Only the root loaded last is searched, so an earlier story can't be bound any more. The
    // setters below do nothing when a name isn't found.
    if (roots_.empty() || !roots_.back() || path.empty()) return nullptr;
    const engine::Transform* const found = roots_.back()->transform().find(path);
    return found ? &found->object() : nullptr;
}

template <typename T>
T* CinemaCutsceneMgr::find(std::string_view path) const {
    const SceneObject* const object = find(path);
    return object ? object->component<T>() : nullptr;
}

void CinemaCutsceneMgr::SetCinemaActor(std::string_view track, std::string_view actor) {
    auto* const group = find<engine::ActorTrackGroup>(track);
    SceneObject* const object = find(actor);
    if (group && object) group->actor = &object->transform();
}

void CinemaCutsceneMgr::SetCinemaShot(std::string_view shotName, std::string_view camName) {
    auto* const shot = find<engine::Shot>(shotName);
    // An unknown `camName` leaves the shot's camera as it was, while an object without a `Camera`
    // sets it to null.
    if (shot && find(camName)) shot->camera = find<engine::Camera>(camName);
}

void CinemaCutsceneMgr::SetSetParentActor(std::string_view setParentNode,
                                          std::string_view parentPath) {
    auto* const action = find<engine::SetParentAction>(setParentNode);
    SceneObject* const parent = find(parentPath);
    if (action && parent) action->parent = parent;
}

void CinemaCutsceneMgr::SetGuiEventCallback(LuaFunction callback) {
    mEffectControl->onGuiEventCallback = std::move(callback);
}

void CinemaCutsceneMgr::SetModelEffectCallback(LuaFunction callback) {
    mEffectControl->onModelEffectCallback = std::move(callback);
}

void CinemaCutsceneMgr::InitModelDataDelegate(std::string_view, ModelData* model) {
    mEffectControl->InitModelDataDelegate(model);
}

void CinemaCutsceneMgr::InitCamsEffectDelegateAfterLoaded() {
    mEffectControl->InitCameraDelegate();
}

bool CinemaCutsceneMgr::DontPlayPPS() const { return mEffectControl->dontPlayPPS; }

void CinemaCutsceneMgr::set_DontPlayPPS(bool suppressed) {
    mEffectControl->dontPlayPPS = suppressed;
}

// ---- Playing ----

Cutscene* CinemaCutsceneMgr::current() const {
    // Null means either the end of the queue or a destroyed cutscene; where that matters, the
    // index tells them apart.
    return mCurIndex < mCutscenes.size() ? mCutscenes[mCurIndex].get() : nullptr;
}

void CinemaCutsceneMgr::Play() {
    if (current()) current()->play();
}

void CinemaCutsceneMgr::Pause() {
    if (current()) current()->pause();
}

void CinemaCutsceneMgr::Stop() {
    if (mCurIndex >= mCutscenes.size()) return;
    // Set before stopping, so that `CutsceneFinished` passes over the cutscenes that remain. After
    // the end of the queue the flag isn't touched, or it would cut short the next story.
    mCutsceneStop = true;
    current() ? current()->stop() : CutsceneFinished();  // a script may have destroyed it
}

void CinemaCutsceneMgr::CutsceneFinished() {
    // Destroyed cutscenes are passed over, and after a stop the others too: with three of them
    // stopped at index 0, the index runs through 1 and 2 to 3 and the story completes.
    while (++mCurIndex < mCutscenes.size()) {
        Cutscene* const next = current();
        if (!next || mCutsceneStop) continue;
        next->play();
        return next->catch_up();  // no frame shows the gap between two
    }
    // Emptied before the call, so it runs once, and a new `onComplete` set by the callback is
    // kept. The roots are still there while it runs.
    std::exchange(onComplete, nullptr).call();
    DestroyCinema();
}

void CinemaCutsceneMgr::DestroyCinema() {
    // `roots_` is emptied before the first root is destroyed, so `find` gives null from here on.
    for (const Ref<SceneObject>& root : std::exchange(roots_, {})) engine::destroy(root.get());
    mCutscenes.clear();
    mCurIndex = 0;
    // Left on, the flag would end the next story after its first cutscene.
    mCutsceneStop = false;
}

void CinemaCutsceneMgr::describe(engine::Describe<CinemaCutsceneMgr>& c) {
    using T = CinemaCutsceneMgr;
    // `DestroyCinema` isn't offered to scripts here; the story goes when its queue has run out.
    c.constructor<>()
        .property<&T::onComplete>("onComplete", "")
        .property<&T::DontPlayPPS, &T::set_DontPlayPPS>("DontPlayPPS")
        .function<&T::LoadCinema>("LoadCinema", "name, callback(root: Engine.SceneObject)")
        .function<&T::LoadCinemaAudio>("LoadCinemaAudio", "source, clipName")
        .function<&T::SetCinemaActor>("SetCinemaActor", "track, actor")
        .function<&T::SetCinemaShot>("SetCinemaShot", "shotName, camName")
        .function<&T::SetSetParentActor>("SetSetParentActor", "setParentNode, parentPath")
        .function<&T::SetGuiEventCallback>("SetGuiEventCallback", "callback(event: string, ...)")
        .function<&T::SetModelEffectCallback>("SetModelEffectCallback",
                                              "callback(effect: string, path: string, ...)")
        .function<&T::InitModelDataDelegate>("InitModelDataDelegate", "name, model")
        .function<&T::InitCamsEffectDelegateAfterLoaded>("InitCamsEffectDelegateAfterLoaded")
        .function<&T::Play>("Play")
        .function<&T::Pause>("Pause")
        .function<&T::Resume>("Resume")
        .function<&T::Stop>("Stop");
}

}  // namespace client
