// `FieldCopy`: gives an object all stored fields of another of its class. It is worked out once for
// each class, since windows, models and effects are copied by the hundred: plain fields are moved
// in words of up to eight bytes, and references are known by their places.
//
//     FieldCopy::of(original).run(copy, original, references);
//     references.each([](AnyRef& reference) { ... });              // once all copies are there
#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "engine/object/field_type.h"

namespace engine {

// What copies refer to, which may then be replaced.
class CopiedReferences {
public:
    template <typename Visit>
    void each(Visit visit) const {
        for (AnyRef* reference : found_) visit(*reference);
        const RefVisitor inner = [&visit](AnyRef& reference, const ClassInfo&) {
            if (reference) visit(reference);
        };
        for (const auto& [value, type] : holders_) type->each_ref(value, inner);
    }

private:
    friend class FieldCopy;

    std::vector<AnyRef*> found_;
    // Values that may hold some, and show them one after another.
    std::vector<std::pair<void*, const FieldType*>> holders_;
};

class FieldCopy {
public:
    static const FieldCopy& of(const Object* object);

    // Adds all references in the copy that refer to something.
    void run(Object* to, const Object* from, CopiedReferences& references) const;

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
