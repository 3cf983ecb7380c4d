// `Sculptor`: makes a figure of a table of bones, tapered tubes around them and clips of sine
// curves, as the file that an artist would deliver.
//
// Everything is given in metres, in the engine's space and the pose at rest: the figure stands on
// y = 0 and faces +z, so its right is +x. What has a left and a right twin is written for the
// right, with "*" in the names of its bones where "R" and "L" go; every tube off the middle has a
// twin, unless its bone is of one side alone.
#pragma once

#include <functional>
#include <string>
#include <variant>
#include <vector>

#include "engine/content/gltf/document.h"

namespace tools {

class Sculptor {
public:
    using Vector3 = engine::Vector3;

    struct Bone {
        std::string name, parent;  // parents come first
        Vector3 place;
        engine::Quaternion turn = engine::kNoRotation;  // only for bones without children
    };

    // A tube runs smoothly through its knots, and its weights blend from one to the next.
    struct Knot {
        Vector3 place;
        float width, depth;  // its radii: from side to side, and across that
        std::string bone;
        std::string other_bone = {};  // at a joint: takes half of the weight
    };
    // The colour at a place of the surface; `along` goes from 0 to 1 down the tube.
    using Pattern = std::function<Vector3(Vector3 place, float along)>;
    using Paint = std::variant<Vector3, Pattern>;
    struct Tube {
        std::vector<Knot> knots;
        Paint paint;
        float bulge = 1;  // of its two ends: 1 is half a ball, 0 flat
    };
    static Tube ball(Vector3 center, Vector3 radii, const std::string& bone, Paint paint);

    // middle + swing * sin(2 pi * (cycles * share of the clip + phase))
    struct Wave {
        // Degrees, or metres. Pitch tips what points up forward, roll lifts what hangs to the
        // right.
        enum Motion { kPitch, kYaw, kRoll, kRise };

        std::string bone;
        Motion motion;
        float middle, swing = 0, phase = 0;
        int cycles = 1;
    };
    struct Clip {
        std::string name;
        float seconds;
        std::vector<Wave> waves;  // left twins are mirrored, and half a cycle behind
        bool gesture = false;     // it comes out of the pose at rest, and goes back there
    };

    explicit Sculptor(const std::vector<Bone>& bones);

    // A mesh with a material and a picture, all of that name.
    void add_part(const std::string& name, const std::vector<Tube>& tubes);
    void add_clip(const Clip& clip);

    std::string glb() const;

private:
    struct Ring;

    int bone_named(const std::string& name) const;
    std::vector<Ring> rings_of(const Tube& tube) const;

    engine::gltf::Document document_;
};

// 0xRRGGBB as a paint.
constexpr engine::Vector3 rgb(unsigned value) {
    return {float(value >> 16) / 255, float(value >> 8 & 255) / 255, float(value & 255) / 255};
}

// `below` up to the edge and `above` from there on, with a soft line between them.
engine::Vector3 divided(engine::Vector3 below, engine::Vector3 above, float value, float edge,
                        float softness = 0.004f);

}  // namespace tools
