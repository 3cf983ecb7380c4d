// `FieldCopy`: gives an object all stored fields of another of its class. It is worked out once for
// each class, since windows, models and effects are copied by the hundred: plain fields are moved
// in words of up to eight bytes, and references are known by their places.
//
//     FieldCopy::of(original).run(copy, original, references);
#pragma once

#include <cstdint>
#include <vector>

#include "engine/object/field_type.h"

namespace engine {

class FieldCopy {
public:
    static const FieldCopy& of(const Object* object);

    // Adds the places of all references in the copy that refer to something.
    void run(Object* to, const Object* from, std::vector<AnyRef*>& references) const;

private:
    explicit FieldCopy(const Object* example);

    struct Value {
        std::uint32_t place;
        const FieldType* type;
    };

    void add_references(const ClassInfo& type, char* value, char* object);

    std::vector<std::uint32_t> eights_, fours_, ones_;  // the places of words, by their bytes
    std::vector<Value> values_;                         // that aren't plain
    std::vector<std::uint32_t> references_;
    std::vector<Value> lists_;  // that hold references, now more and now less
};

}  // namespace engine
