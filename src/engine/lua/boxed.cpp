/*
 * Describes the matrix and the rectangle that scripts handle as objects. The bound functions work
 * on the boxed value and return plain ones, which `Convert` boxes anew, so results are independent
 * of their operands.
 */
#include "engine/lua/boxed.h"

#include "engine/object/describe.h"

namespace engine::lua {
namespace {

// The matrix is indexed by column first: row 0, column 3 is `matrix[3][0]`, the x of a
// translation. Bad indexes throw before anything is touched.
float& element(Matrix4x4& matrix, int row, int column) {
    if (row < 0 || row > 3 || column < 0 || column > 3) {
        throw std::out_of_range("rows and columns go from 0 to 3");
    }
    return matrix[column][row];
}

}  // namespace

template <>
void Boxed<Matrix4x4>::describe(Describe<Boxed>& c) {
    c.name("Matrix4x4")
        .function<[] { return Matrix4x4(1); }>("New")
        .function<&pose_matrix>("New", "position, rotation, scale")
        .function<[](Boxed& m, int row, int column) { return element(m, row, column); }>(
            "Get", "row, column")
        .function<[](Boxed& m, int row, int column, float value) {
            // `element` gives a reference, so this changes the script's own matrix in place.
            element(m, row, column) = value;
        }>("Set", "row, column, value")
        .function<[](Boxed& m, const Matrix4x4& first) { return m * first; }>("Times", "first")
        .function<[](Boxed& m, Vector4 vector) { return m * vector; }>("Times", "vector")
        .property<[](Boxed& m) { return glm::inverse<4, 4, float, glm::defaultp>(m); }>("inverse")
        .property<[](Boxed& m) { return glm::transpose<4, 4, float, glm::defaultp>(m); }>(
            "transpose");
}

template <>
void Boxed<Rect>::describe(Describe<Boxed>& c) {
    c.name("Rect")
        .function<[](float x, float y, float width, float height) {
            return Rect{x, y, width, height};
        }>("New", "x, y, width, height")
        .property<&Rect::x>("x")
        .property<&Rect::y>("y")
        .property<&Rect::width>("width")
        .property<&Rect::height>("height");
}

}  // namespace engine::lua
