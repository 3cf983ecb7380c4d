/*
 * Builds a timeline from JSON in steps: read() parses the text, make() gives an empty asset, and
 * link() fills it with tracks and clips. A part's class is looked up by name and checked before
 * the part is made. Content faults within one track or clip are reported and the others are still
 * read, while one at the top, such as `tracks` being no list, leaves link().
 */
#include "engine/timeline/timeline_file.h"

#include <nlohmann/json.hpp>

#include "engine/json_text.h"
#include "engine/object/class_info.h"
#include "engine/object/content_faults.h"

namespace engine {
namespace {

// A number from 0 to far beyond any story, so that sums of two stay finite.
double amount_in(const Json& record, const char* name, double otherwise) {
    constexpr double kMost = 1e9;
    const double amount = record.value(name, otherwise);
    // Put this way round, NaN is refused too, as it fails both comparisons.
    if (amount >= 0 && amount <= kMost) return amount;
    throw ContentError('"' + std::string(name) + "\" is below 0 or too large");
}

template <typename Read>
void each_in(const Json& record, const char* list, const References& refs, Read read) {
    if (!record.contains(list)) return;
    if (!record[list].is_array()) throw ContentError('"' + std::string(list) + "\" is no list");
    for (const Json& element : record[list]) {
        try {
            read(element);
        } catch (const ContentError& error) {
            // Lists nest, so when a track's `clips` is no list, the call for `tracks` catches it
            // here, and the track stays without clips.
            ContentFaults::refuse(refs, error.what());
        }
    }
}

template <typename T>
T* make_part(const Json& in, const ClassInfo& wanted) {
    // A clip may leave out its class where the track asks for one that can be made, as a
    // CameraTrack does. TrackAsset is abstract, so a track has to name its class.
    const std::string name = in.value("class", wanted.name());
    // Read before the object is made: nothing owns that until the caller stores it, so a throw in
    // between would leak it.
    const std::string part_name = in.value("name", "");
    const ClassInfo* const type = Classes::find(name);
    if (!type || !type->is(wanted) || !type->make_object) {
        throw ContentError("expected a class of " + wanted.name() + ", got \"" + name + '"' +
                           class_hint(name, wanted));
    }
    Object* const part = type->make_object();
    part->set_name(part_name);
    return static_cast<T*>(part);
}

// Parts join their owner before they are read, so that they end with it when that fails.
void read_clip(const Json& in, TrackAsset& track, const References& refs) {
    TimelineClip& clip = track.clips.emplace_back();
    clip.display_name = in.value("name", "");
    if (const ClassInfo* const wanted = track.clip_class()) {
        clip.asset = make_part<ClipAsset>(in, *wanted);
        // The keys listed are those that make_part() and this function read themselves.
        read_record(in, clip.asset.get(), clip.asset->class_info(), refs,
                    {"class", "name", "start", "duration"});
    }
    // This comes last, since the asset's own duration may depend on the fields just read. A clip
    // at 3 that gives no duration, with an animation of 2.5 seconds, spans 3 to 5.5.
    clip.span = TimeSpan::of(amount_in(in, "start", 0),
                             amount_in(in, "duration", clip.asset ? clip.asset->duration() : 0));
}

}  // namespace

Json TimelineKind::read(std::span<const std::uint8_t> file) { return parse_json<Json>(file); }

TimelineAsset* TimelineKind::make(Json&) { return engine::make<TimelineAsset>(); }

void TimelineKind::link(TimelineAsset& timeline, Json& content, const References& refs) {
    timeline.editor_settings.fps = float(amount_in(content, "fps", timeline.editor_settings.fps));
    each_in(content, "tracks", refs, [&](const Json& in) {
        auto* const track = make_part<TrackAsset>(in, class_of<TrackAsset>());
        // Added before its clips are read, so a fault in them leaves the track in the timeline.
        timeline.tracks.push_back(track);
        each_in(in, "clips", refs, [&](const Json& clip) { read_clip(clip, *track, refs); });
    });
}

}  // namespace engine
