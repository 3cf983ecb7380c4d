/*
 * Turns the JSON of a skeleton into SkeletonData and a list of materials, in three steps. read()
 * parses the bytes and lets a Reader check and flatten bones, pictures and animations, turning
 * names into places in lists. make() moves the result into a Skeleton, and link() resolves the
 * materials, which need the references that read() lacks. Content that breaks a rule checked here
 * ends the reading with a ContentError.
 */
#include "engine/skeleton/skeleton_file.h"

#include <map>

#include "engine/graphics/shading/material.h"
#include "engine/json_text.h"

namespace engine {
namespace {

// By `BoneNumber`.
constexpr std::string_view kBoneNumberNames[] = {"x", "y", "angle", "scaleX", "scaleY"};

// For members that are plain values: a reference read through this comes out null.
class NoReferences : public References {
    void write(Json&, const AnyRef&) const override {}
    AnyRef read(const Json&, const ClassInfo&) const override { return nullptr; }
};

// A missing member gives `value`, so callers state their defaults there. An error gains the
// member's name in front, which tells where in the record it arose.
template <typename T>
T member(const Json& record, const char* name, T value = T()) {
    if (!record.is_object()) throw ContentError("expected an object");
    const auto found = record.find(name);
    try {
        if (found != record.end()) detail::read(*found, value, NoReferences());
    } catch (const ContentError& error) {
        throw ContentError(std::string(name) + ": " + error.what());
    }
    return value;
}

const Json& list(const Json& record, const char* name) {
    // Static, because the result is a reference and has to outlive the call.
    static const Json none = Json::array();
    if (!record.is_object()) throw ContentError("expected an object");
    const auto found = record.find(name);
    if (found == record.end()) return none;
    if (!found->is_array()) throw ContentError(std::string(name) + ": expected a list");
    return *found;
}

// The places of one list's members. They may do without a name.
class Names {
public:
    explicit Names(std::string kind) : kind_(std::move(kind)) {}

    void add(const std::string& name) {
        // Nameless members are counted too, so that places agree with the list: after "a", "" and
        // "b", the last has place 2.
        const std::size_t place = count_++;
        if (name.empty() || places_.emplace(name, place).second) return;
        throw ContentError("a second " + kind_ + " is called \"" + name + "\"");
    }
    std::size_t find(const std::string& name) const {
        const auto found = places_.find(name);
        if (found != places_.end()) return found->second;
        throw ContentError("no " + kind_ + " \"" + name + "\" stands before its use");
    }

private:
    std::string kind_;
    std::size_t count_ = 0;
    std::map<std::string, std::size_t> places_;
};

class Reader {
public:
    SkeletonData read(const Json& file) && {
        materials_ = list(file, "materials").size();
        if (list(file, "pictures").size() > SkeletonData::kMostPictures) {
            throw ContentError("too many pictures");
        }
        // Bones come first, as pictures look up theirs; animations come last, as their tracks name
        // both and number alphas from behind the bones.
        for (const Json& bone : list(file, "bones")) add_bone(bone);
        for (const Json& picture : list(file, "pictures")) add_picture(picture);
        for (const Json& animation : list(file, "animations")) add_animation(animation);
        return std::move(data_);
    }

private:
    void add_bone(const Json& bone) {
        const auto parent = member<std::string>(bone, "parent");
        // The parent is looked up before this bone's own name is added, so parents stand before
        // their children and no bone is its own parent; place_bones() relies on that. -1 marks a
        // bone without a parent.
        data_.parents.push_back(parent.empty() ? -1 : int(bones_.find(parent)));
        bones_.add(member<std::string>(bone, "name"));
        const Vector2 position = member(bone, "position", Vector2(0));
        const Vector2 scale = member(bone, "scale", Vector2(1));
        data_.rest_pose.insert(
            data_.rest_pose.end(),
            {position.x, position.y, member(bone, "angle", 0.0f), scale.x, scale.y});
    }

    void add_picture(const Json& picture) {
        const auto material = member<std::size_t>(picture, "material");
        if (material >= materials_) {
            throw ContentError("there is no material " + std::to_string(std::int64_t(material)));
        }
        const std::size_t place = data_.pictures.size();
        // Only neighbours share a run, which keeps the drawing order: materials 0, 0, 1, 0 give
        // the runs 0 to 2, 2 to 3 and 3 to 4, ends excluded.
        if (data_.runs.empty() || data_.runs.back().material != material) {
            data_.runs.push_back({material, place, place});
        }
        ++data_.runs.back().end;

        pictures_.add(member<std::string>(picture, "name"));
        const Vector2 middle = member(picture, "offset", Vector2(0));
        const Vector2 half = member(picture, "size", Vector2(1)) / 2.0f;
        const Color color = member(picture, "color", Color{1, 1, 1, 1});
        data_.pictures.push_back({bones_.find(member<std::string>(picture, "bone")), middle - half,
                                  middle + half, member(picture, "rectangle", Rect{0, 0, 1, 1}),
                                  color});
        // In the pose, alphas follow the five numbers of every bone, one per picture in list
        // order.
        data_.rest_pose.push_back(color.a);
    }

    void add_animation(const Json& stored) {
        SkeletonData::Animation animation{member<std::string>(stored, "name"), {}};
        if (animation.name.empty()) throw ContentError("an animation has no name");
        animations_.add(animation.name);
        for (const Json& track : list(stored, "tracks")) {
            const std::size_t number = number_set_by(track);
            Curve curve(member<std::vector<CurveKey>>(track, "keys"));
            if (curve.keys().empty()) throw ContentError("a track has no keys");
            // The track that ends last sets the duration: last keys at 1 and 2.5 give 2.5.
            animation.duration = std::max(animation.duration, curve.keys().back().time);
            animation.fades |= number >= data_.first_alpha();
            animation.tracks.push_back({number, std::move(curve)});
        }
        data_.animations.push_back(std::move(animation));
    }

    std::size_t number_set_by(const Json& track) const {
        const auto owner = member<std::string>(track, "of"),
                   name = member<std::string>(track, "sets");
        if (name == "alpha") return data_.first_alpha() + pictures_.find(owner);
        // A name that isn't found gives the array's length, 5, which the check below looks for.
        // "angle" has index 2, so for the bone at place 3 the result is 3 * 5 + 2 = 17.
        const auto number =
            std::size_t(std::ranges::find(kBoneNumberNames, name) - kBoneNumberNames);
        if (number == SkeletonData::kBoneNumbers)
            throw ContentError("no track sets \"" + name + "\"");
        return bones_.find(owner) * SkeletonData::kBoneNumbers + number;
    }

    SkeletonData data_;
    std::size_t materials_ = 0;
    Names bones_{"bone"}, pictures_{"picture"}, animations_{"animation"};
};

}  // namespace

// The try covers the whole body, so what the JSON library throws leaves as a ContentError.
SkeletonKind::Data SkeletonKind::read(std::span<const std::uint8_t> file) try {
    const Json stored = parse_json<Json>(file);
    SkeletonData skeleton = Reader().read(stored);
    return {std::move(skeleton), list(stored, "materials")};
} catch (const Json::exception& error) {
    throw ContentError(std::string("skeleton: ") + error.what());
}

Skeleton* SkeletonKind::make(Data& data) {
    return engine::make<Skeleton>(std::move(data.skeleton));
}

void SkeletonKind::link(Skeleton& skeleton, Data& data, const References& refs) {
    std::vector<Ref<Material>> materials;
    detail::read(data.materials, materials, refs);
    skeleton.set_materials(std::move(materials));
}

}  // namespace engine
