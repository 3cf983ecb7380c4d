// What a timeline's clips are made of. An asset holds what the author wrote, and is shared by all
// who play it; for each run it makes a behaviour, which does the work.
//
//     std::unique_ptr<PlayableBehaviour> FlashAsset::create(const PlayableDirector& director) const
//     {
//         return std::make_unique<Flash>(director.resolve<Light>(lamp), color);
//     }
//
// A listed class that derives from `ClipAsset` can stand on a `PlayableTrack`.
#pragma once

#include <memory>
#include <string>

#include "engine/content/asset.h"

namespace engine {

class PlayableDirector;

// How an asset means an object of the scene: by a name, for which each director knows an object.
// Content gives it as a text. One that is left out has a name that no other has.
struct ExposedReference {
    ExposedReference();
    std::string name;
};
void write_value(Json& out, const ExposedReference& reference, const References& refs);
void read_value(const Json& in, ExposedReference& reference, const References& refs);

class PlayableBehaviour {
public:
    struct Start {
        double duration;  // of its clip
        bool resumed;     // it had begun before the director paused
    };

    virtual ~PlayableBehaviour() = default;

    // Only a start that isn't resumed may call scripts.
    virtual void on_play(Start) {}
    virtual void on_frame(float /*delta*/) {}
    virtual void on_pause() {}  // also at the clip's end, and when the run ends within the clip
};

class PlayableAsset : public Asset {
public:
    virtual double duration() const { return 0; }  // its own, where it has one

    static void describe(Describe<PlayableAsset>& c);
};

class ClipAsset : public PlayableAsset {
public:
    // Null for those that their track plays itself.
    virtual std::unique_ptr<PlayableBehaviour> create(const PlayableDirector&) const {
        return nullptr;
    }

    static void describe(Describe<ClipAsset>& c);
};

}  // namespace engine
