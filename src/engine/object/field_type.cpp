/*
 * Turns basic values and the types of `math.h` into JSON and back. The templates of `field_type.h`
 * pick an overload for each value, having cast integers and enumerations to 64 bits, and reach
 * lists through the small helpers at the end. Types made of several numbers become arrays whose
 * order is fixed here, so writer and reader of a type must change together. Content that doesn't
 * fit throws `ContentError`.
 */
#include "engine/object/field_type.h"

#include <cmath>
#include <limits>
#include <nlohmann/json.hpp>

namespace engine {
namespace {

// JSON has no words for what isn't finite, and content must keep it.
template <typename Number>
Json from_number(Number value) {
    if (std::isfinite(value)) return value;
    return std::isnan(value) ? "nan" : value > 0 ? "inf" : "-inf";
}

// Takes whole numbers as well as fractions, and the three words that `from_number` writes. Any
// other text is refused, even one that spells a number, such as "1.5".
double to_number(const Json& in) {
    if (in.is_number()) return in.get<double>();
    if (in == "inf") return std::numeric_limits<double>::infinity();
    if (in == "-inf") return -std::numeric_limits<double>::infinity();
    if (in == "nan") return std::numeric_limits<double>::quiet_NaN();
    throw ContentError("expected a number");
}

template <typename... Numbers>
void write_list(Json& out, Numbers... numbers) {
    out = Json::array({from_number(numbers)...});
}

// The length must match exactly: two or four numbers for a Vector3 throw before anything is
// changed. A wrong element further on throws when those before it are already assigned. The comma
// fold runs from left to right, which keeps `i` in step with the arguments.
template <typename... Numbers>
void read_list(const Json& in, Numbers&... numbers) {
    if (!in.is_array() || in.size() != sizeof...(numbers)) {
        throw ContentError("expected " + std::to_string(sizeof...(numbers)) + " numbers");
    }
    std::size_t i = 0;
    ((numbers = number_cast<Numbers>(to_number(in[i++]))), ...);
}

}  // namespace

void write_value(Json& out, bool value, const References&) { out = value; }
void write_value(Json& out, double value, const References&) { out = from_number(value); }
void write_value(Json& out, float value, const References&) { out = from_number(value); }
void write_value(Json& out, std::int64_t value, const References&) { out = value; }
void write_value(Json& out, const std::string& value, const References&) { out = value; }
void write_value(Json& out, const Vector2& v, const References&) { write_list(out, v.x, v.y); }
void write_value(Json& out, const Vector3& v, const References&) { write_list(out, v.x, v.y, v.z); }
void write_value(Json& out, const Vector4& v, const References&) {
    write_list(out, v.x, v.y, v.z, v.w);
}
void write_value(Json& out, const Quaternion& q, const References&) {
    write_list(out, q.x, q.y, q.z, q.w);
}
// Four arrays of four numbers, one for each column and not each row. Every column is first
// appended as null, then filled in place.
void write_value(Json& out, const Matrix4x4& m, const References& refs) {
    out = Json::array();
    for (int column = 0; column < 4; ++column) {
        write_value(out.emplace_back(nullptr), Vector4(m[column]), refs);
    }
}
void write_value(Json& out, const Color& c, const References&) {
    write_list(out, c.r, c.g, c.b, c.a);
}
void write_value(Json& out, const Color32& c, const References&) {
    out = Json::array({c.r, c.g, c.b, c.a});
}
void write_value(Json& out, const Rect& r, const References&) {
    write_list(out, r.x, r.y, r.width, r.height);
}
// Six numbers in one flat array: the center first, then the extents, not the corners.
void write_value(Json& out, const Bounds& b, const References&) {
    write_list(out, b.center.x, b.center.y, b.center.z, b.extents.x, b.extents.y, b.extents.z);
}

void read_value(const Json& in, bool& value, const References&) {
    if (!in.is_boolean()) throw ContentError("expected true or false");
    value = in.get<bool>();
}
void read_value(const Json& in, double& value, const References&) { value = to_number(in); }
void read_value(const Json& in, float& value, const References&) {
    value = static_cast<float>(to_number(in));
}
// A number with a fraction part is refused even if that is zero: 3 is read, 3.0 throws.
// Enumerations come this way too, so they are kept as numbers, not names.
void read_value(const Json& in, std::int64_t& value, const References&) {
    if (!in.is_number_integer()) throw ContentError("expected a whole number");
    value = in.get<std::int64_t>();
}
void read_value(const Json& in, std::string& value, const References&) {
    if (!in.is_string()) throw ContentError("expected a text");
    value = in.get<std::string>();
}
void read_value(const Json& in, Vector2& v, const References&) { read_list(in, v.x, v.y); }
void read_value(const Json& in, Vector3& v, const References&) { read_list(in, v.x, v.y, v.z); }
void read_value(const Json& in, Vector4& v, const References&) {
    read_list(in, v.x, v.y, v.z, v.w);
}
void read_value(const Json& in, Quaternion& q, const References&) {
    read_list(in, q.x, q.y, q.z, q.w);
}
// Only the outer length is checked here; each column checks its own four numbers. If the third is
// wrong, the first two have already been replaced.
void read_value(const Json& in, Matrix4x4& m, const References& refs) {
    if (!in.is_array() || in.size() != 4) throw ContentError("expected 4 columns");
    for (int column = 0; column < 4; ++column) {
        Vector4 v{};
        read_value(in[column], v, refs);
        m[column] = v;
    }
}
void read_value(const Json& in, Color& c, const References&) { read_list(in, c.r, c.g, c.b, c.a); }
void read_value(const Json& in, Color32& c, const References&) {
    read_list(in, c.r, c.g, c.b, c.a);
}
void read_value(const Json& in, Rect& r, const References&) {
    read_list(in, r.x, r.y, r.width, r.height);
}
void read_value(const Json& in, Bounds& b, const References&) {
    read_list(in, b.center.x, b.center.y, b.center.z, b.extents.x, b.extents.y, b.extents.z);
}

namespace detail {

// The header knows `Json` by its forward declaration only, so its templates can't call members of
// it and use these functions instead. The new element is null until the caller writes to it, and
// the reference holds only until the next one is appended.
Json& appended(Json& list) { return list.emplace_back(nullptr); }
// Makes an empty list come out as [] and not as null, which `list_size` would refuse on reading.
void make_list(Json& out) { out = Json::array(); }
void make_null(Json& out) { out = nullptr; }
bool is_null(const Json& in) { return in.is_null(); }
std::size_t list_size(const Json& in) {
    if (!in.is_array()) throw ContentError("expected a list");
    return in.size();
}
// Doesn't check the index: callers keep it below what `list_size` returned.
const Json& element(const Json& list, std::size_t index) { return list[index]; }

}  // namespace detail
}  // namespace engine
