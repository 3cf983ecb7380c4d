// `CinemaCutsceneMgr`: loads a story and plays its cutscenes, one after the other, for scripts.
//
//     local story = CinemaCutsceneMgr.New()
//     story:SetGuiEventCallback(function(what, name) ... end)
//     story:LoadCinema("shrine", function(root)
//         story:SetCinemaActor("Cutscene/Hero", "Actors/hero")
//         story.onComplete = function() ... end
//         story:Play()
//     end)
//
// A story is the object `name` of the bundle "story/name.kessab", with the cutscenes "Cutscene",
// "Cutscene2" and so on as children (docs/stories.md). It outlives scenes, and keeps its driver
// alive. After its last cutscene, or a stop, comes `onComplete`, once; then the story is destroyed
// with all that stands below it, and the driver is free for another. A story that is loaded before
// that plays behind the first.
//
// Paths lead from the root of the story loaded last. Where one leads nowhere, and without a story,
// an operation does nothing.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/lua/values.h"

namespace engine {
class Cutscene;
class SceneObject;
}  // namespace engine

namespace client {

class CinemaEffectsControl;
class ModelData;

class CinemaCutsceneMgr : public std::enable_shared_from_this<CinemaCutsceneMgr> {
public:
    CinemaCutsceneMgr();

    engine::LuaFunction onComplete;

    // The callback gets the story's root. It isn't called when that can't be loaded.
    void LoadCinema(const std::string& name, engine::LuaFunction callback);
    // Gives the audio source at that path the clip of the bundle "clipName.kessab", once it is
    // there.
    void LoadCinemaAudio(std::string_view source, std::string_view clipName);

    void SetCinemaActor(std::string_view track, std::string_view actor);
    void SetCinemaShot(std::string_view shotName, std::string_view camName);
    void SetSetParentActor(std::string_view setParentNode, std::string_view parentPath);

    // Effect events: see `cinema_effects_control.h`. All of this stays for the next story.
    void SetGuiEventCallback(engine::LuaFunction callback);
    void SetModelEffectCallback(engine::LuaFunction callback);
    void InitModelDataDelegate(std::string_view name, ModelData* model);
    void InitCamsEffectDelegateAfterLoaded();
    bool DontPlayPPS() const;
    void set_DontPlayPPS(bool suppressed);

    void Play();
    void Pause();
    void Resume() { Play(); }
    void Stop();

    static void describe(engine::Describe<CinemaCutsceneMgr>& c);

private:
    void take_in(engine::SceneObject& root);
    engine::Cutscene* current() const;
    engine::SceneObject* find(std::string_view path) const;
    template <typename T>
    T* find(std::string_view path) const;
    void CutsceneFinished();
    void DestroyCinema();

    std::vector<engine::Ref<engine::SceneObject>> roots_;
    std::vector<engine::Ref<engine::Cutscene>> mCutscenes;
    std::size_t mCurIndex = 0;
    bool mCutsceneStop = false;
    std::shared_ptr<CinemaEffectsControl> mEffectControl;
};

}  // namespace client
