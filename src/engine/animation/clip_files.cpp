/*
 * Turns clip and controller files into engine objects. Both clip formats end in the same
 * `ClipData`: JSON is read list by list, a glTF document channel by channel, and either result is
 * checked before it is returned. For the asset system, each kind splits the work in three: `read`
 * makes plain data of the bytes, `make` builds the object, and `link` gets that object again
 * together with the data and the references.
 */
#include "engine/animation/clip_files.h"

#include <nlohmann/json.hpp>

#include "engine/animation/animator_controller.h"
#include "engine/animation/rig.h"
#include "engine/application/log.h"
#include "engine/content/asset_kind.h"
#include "engine/content/gltf/document.h"
#include "engine/json_text.h"
#include "engine/object/class_info.h"

namespace engine {
namespace {

using Bytes = std::span<const std::uint8_t>;

// Each track spells out its whole path, which a file can make far larger than itself.
constexpr std::size_t kMostPathLetters = 16 << 20;

// The value whose name stands at its place in the list.
template <typename Enum>
Enum named(const std::string& name, std::initializer_list<std::string_view> names) {
    // The place in the list becomes the enum's value, so the lists that callers pass must follow
    // the enum's order: "rotation" stands at 1 and gives the property whose value is 1.
    const auto found = std::ranges::find(names, name);
    if (found == names.end()) throw ContentError("a track can't be \"" + name + "\"");
    return static_cast<Enum>(found - names.begin());
}

// Read as a double first, so that a number like 1e39, which a double holds but a float can't, is
// refused instead of being narrowed.
float number_of(const Json& number) {
    const auto value = number.get<double>();
    if (std::abs(value) > std::numeric_limits<float>::max()) {
        throw ContentError("a number is too large");
    }
    return float(value);
}

// A missing list counts as an empty one. The result is a reference, either to the shared empty
// array or into `record`, so the record has to outlive its use.
const Json& list_in(const Json& record, const char* name) {
    static const Json none = Json::array();
    if (!record.is_object()) throw ContentError("expected an object");
    const auto found = record.find(name);
    if (found == record.end()) return none;
    if (!found->is_array()) throw ContentError('"' + std::string(name) + "\" is no list");
    return *found;
}

std::vector<float> numbers_in(const Json& record, const char* name) {
    std::vector<float> numbers;
    for (const Json& number : list_in(record, name)) numbers.push_back(number_of(number));
    return numbers;
}

// Stands in where `read_record` wants references but the record has none: a curve's keys hold
// nothing but floats.
struct NoReferences : References {
    void write(Json&, const AnyRef&) const override {}
    AnyRef read(const Json&, const ClassInfo&) const override { return {}; }
};

struct ClipJsonKind {
    using Type = AnimationClip;
    static constexpr std::string_view suffix = ".clip.json";

    static ClipData read(Bytes file) { return read_clip_json(file); }
    static AnimationClip* make(ClipData& data) { return engine::make<AnimationClip>(data); }

    // A figure may lack the object or the component, but these are what no figure can have.
    static void link(AnimationClip& clip, const ClipData& data, const References&) {
        // An unknown class is reported just like an unknown field. Neither stops the clip from
        // loading, as its other targets can still play.
        for (const ClipData::Number& number : data.numbers) {
            const ClassInfo* const type = Classes::find(number.component);
            if (type && can_be_driven(*type, number.field)) continue;
            log_warning("the clip \"" + clip.name() + "\" drives " + number.component + "." +
                        number.field + ", which no component has");
        }
    }
};

// Takes over `Type`, `make` and `link`, and hides only the suffix and `read`. Nothing here is
// virtual, so this works only where the kind is named as a type.
struct ClipGlbKind : ClipJsonKind {
    static constexpr std::string_view suffix = ".clip.glb";

    static ClipData read(Bytes file) { return read_clip_glb(file); }
};

struct ControllerKind {
    using Type = AnimatorController;
    static constexpr std::string_view suffix = ".controller.json";

    static Json read(Bytes file) { return parse_json<Json>(file); }
    static AnimatorController* make(Json&) { return engine::make<AnimatorController>(); }
    // The fields are filled here and not in `make`, because only this step is given the references
    // they may need.
    static void link(AnimatorController& controller, Json& content, const References& refs) {
        read_record(content, &controller, controller.class_info(), refs);
    }
};

}  // namespace

ClipData read_clip_json(Bytes file) {
    const Json content = parse_json<Json>(file);
    ClipData clip;
    // A track without a path drives the playing object itself, and one without an interpolation is
    // linear. A property has no such default: `at` throws when it is missing.
    for (const Json& track : list_in(content, "tracks")) {
        clip.tracks.push_back(
            {track.value("path", ""),
             named<ClipTarget::Property>(track.at("property"), {"position", "rotation", "scale"}),
             named<ClipData::Interpolation>(track.value("interpolation", "linear"),
                                            {"step", "linear", "cubic"}),
             numbers_in(track, "times"), numbers_in(track, "values")});
    }
    for (const Json& number : list_in(content, "curves")) {
        Curve curve;
        read_record(number.at("curve"), &curve, class_of<Curve>(), NoReferences());
        clip.numbers.push_back(
            {number.value("path", ""), number.at("class"), number.at("field"), std::move(curve)});
    }
    // Without a length in the file, the one that `ClipData` starts with stays.
    if (content.contains("length")) clip.length = number_of(content["length"]);
    clip.loop = content.value("loop", false);
    // Comes last, so that it sees the tracks, curves and length together.
    clip.check();
    return clip;
}

ClipData clip_data_of(const gltf::Document& document, const gltf::Clip& clip) {
    using Property = ClipTarget::Property;
    using Interpolation = ClipData::Interpolation;
    // Both tables are indexed with the channel's own numbers, so their order must match the one
    // that `gltf::Channel` uses.
    constexpr Property kProperties[]{Property::kPosition, Property::kRotation, Property::kScale};
    constexpr Interpolation kInterpolations[]{Interpolation::kStep, Interpolation::kLinear,
                                              Interpolation::kCubic};
    ClipData data;
    std::size_t letters = 0;
    for (const gltf::Channel& channel : clip.channels) {
        ClipData::Track track{document.path_of(channel.node),
                              kProperties[channel.target],
                              kInterpolations[channel.interpolation],
                              channel.times,
                              {}};
        // The sum runs over all channels, since each track gets its own copy of the path. A path
        // of 1,000 letters used by 20,000 channels makes 20 million, above the limit of
        // 16,777,216, and stops the reading on the way there.
        letters += track.path.size();
        if (letters > kMostPathLetters) throw ContentError("its nodes' names are too long");
        // Channels hold four numbers for every value, tracks only those that count: two positions
        // become 6 floats, two rotations 8.
        const int width = track.property == Property::kRotation ? 4 : 3;
        for (const Vector4& value : channel.values) {
            for (int i = 0; i < width; ++i) track.values.push_back(value[i]);
        }
        data.tracks.push_back(std::move(track));
    }
    data.check();
    return data;
}

ClipData read_clip_glb(Bytes file) {
    const gltf::Document document = gltf::read(file);
    // Has to come before `front`, which needs at least one clip.
    if (document.clips.empty()) throw ContentError("it has no animation");
    return clip_data_of(document, document.clips.front());
}

void add_clip_kinds() {
    AssetKinds::add<ClipGlbKind>();
    AssetKinds::add<ClipJsonKind>();
    AssetKinds::add<ControllerKind>();
}

}  // namespace engine
