// `Modeler`: makes a mesh of simple solids, as the file that an artist would deliver.
//
//     Modeler wall;
//     wall.add_block(place, {0.5f, 0.2f, 0.2f}, 0.03f, {.tint = grey});
//     files["wall.mesh.glb"] = wall.glb("wall");
//
// Everything is in metres and in the engine's space. Faces turn to where their vertices' normals
// point, so corners can be named in either order.
#pragma once

#include <functional>
#include <string>

#include "engine/dice.h"
#include "engine/graphics/meshes/mesh_data.h"

namespace tools {

using engine::Dice;
using engine::Matrix4x4;
using engine::Vector2;
using engine::Vector3;
using engine::Vector4;

// Smooth and between 0 and 1, with a hill or a hollow for each unit. With a period, it repeats
// after so many units.
float noise(Vector2 at, int period = 0);
// Several layers of it, each half as large.
float cloudy_noise(Vector2 at, int period = 0);

// 0 up to `low`, 1 from `high` on, smooth between; or the other way round.
float fade(float low, float high, float value);

// What a vertex has beside its place and normal.
struct Coat {
    Vector3 tint{1};
    float cover = 1;  // the colour's alpha
    Vector2 uv{0}, uv2{0};
};

// A place on a tube, or the middle of a ring of a lathe.
struct Knot {
    Vector3 place;
    float radius;
    Coat coat = {};
};

class Modeler {
public:
    int add(Vector3 place, Vector3 normal, const Coat& coat = {});
    void face(int a, int b, int c);
    void face(int a, int b, int c, int d) {  // in their order around it
        face(a, b, c);
        face(a, c, d);
    }
    void begin_part() { mesh_.triangles.emplace_back(); }  // with a material of its own

    // A box with soft edges; `rough` moves its corners by chance.
    void add_block(const Matrix4x4& place, Vector3 half, float edge, const Coat& coat,
                   float rough = 0, Dice* dice = nullptr);

    // Through all knots, with a flat end at the last. `hard` gives each ring an edge.
    void add_tube(const std::vector<Knot>& knots, int sides, bool hard = false);

    // A rock of flat faces within a ball of radius 1, seen from outside.
    void add_rock(const Matrix4x4& place, unsigned seed, int fineness,
                  const std::function<Coat(Vector3 place, Vector3 normal)>& coat);

    const engine::MeshData& mesh() const { return mesh_; }
    std::string glb(const std::string& name) const;

private:
    engine::MeshData mesh_;
};

// Moves, after a turn about the vertical axis by degrees.
Matrix4x4 placed(Vector3 place, float turn = 0, Vector3 scale = Vector3(1));

}  // namespace tools
