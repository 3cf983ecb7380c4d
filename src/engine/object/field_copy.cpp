/*
 * Works out, from the first object met of each class, at which offsets its stored fields lie, and
 * uses that for all later copies. Plain fields become words copied with `memcpy`; the rest go
 * through their type's own assignment. Offsets count from the start of the object, so a copy needs
 * two objects of the class the plan was made for.
 */
#include "engine/object/field_copy.h"

#include <algorithm>
#include <cstring>

#include "engine/object/class_info.h"

namespace engine {
namespace {

template <typename Word>
void copy_words(char* to, const char* from, const std::vector<std::uint32_t>& places) {
    for (const std::uint32_t place : places) std::memcpy(to + place, from + place, sizeof(Word));
}

// Which bytes of an object are plain fields: those that lie side by side make longer words.
using PlainBytes = std::vector<bool>;

// Goes from the lowest offset up and clears what it takes, so it must be called with the largest
// size first. Twelve plain bytes from 8 to 19 give an eight at 8, then a four at 16. Words may
// start at odd offsets, which `memcpy` allows.
std::vector<std::uint32_t> take_words(PlainBytes& plain, std::size_t size) {
    std::vector<std::uint32_t> places;
    for (std::size_t at = 0; at + size <= plain.size();) {
        const auto word = plain.begin() + std::ptrdiff_t(at);
        const auto end = word + std::ptrdiff_t(size);
        if (std::find(word, end, false) != end) {
            ++at;
            continue;
        }
        std::fill(word, end, false);
        places.push_back(std::uint32_t(at));
        at += size;
    }
    return places;
}

}  // namespace

const FieldCopy& FieldCopy::of(const Object* object) {
    const FieldCopy*& known = object->class_info().field_copy_;
    if (!known) known = new FieldCopy(object);
    return *known;
}

FieldCopy::FieldCopy(const Object* example) {
    char* const object = reinterpret_cast<char*>(const_cast<Object*>(example));
    PlainBytes plain;
    // The example serves only to measure addresses; its values aren't read. Gaps between fields
    // stay false and so aren't copied.
    example->class_info().each_field([&](const Field& field) {
        const auto place = std::uint32_t(static_cast<char*>(field.at(object)) - object);
        const std::size_t size = field.type->plain_size;
        if (size == 0) return values_.push_back({place, field.type});
        plain.resize(std::max(plain.size(), place + size));
        std::fill_n(plain.begin() + std::ptrdiff_t(place), size, true);
    });
    eights_ = take_words(plain, 8);
    fours_ = take_words(plain, 4);
    ones_ = take_words(plain, 1);
    add_references(example->class_info(), object, object);
}

// `value` moves into nested records while `object` stays the whole: a reference 8 bytes into a
// record at 40 is noted as 48.
void FieldCopy::add_references(const ClassInfo& type, char* value, char* object) {
    type.each_field([&](const Field& field) {
        char* const at = static_cast<char*>(field.at(value));
        const auto place = std::uint32_t(at - object);
        if (field.type->is_ref) {
            references_.push_back(place);
        } else if (field.type->record) {
            add_references(field.type->record(), at, object);
        } else if (field.type->holds_refs) {
            // How many references a list holds differs between objects, so only the list's own
            // place is noted.
            lists_.push_back({place, field.type});
        }
    });
}

void FieldCopy::run(Object* to, const Object* from, CopiedReferences& references) const {
    char* const copy = reinterpret_cast<char*>(to);
    const char* const original = reinterpret_cast<const char*>(from);
    copy_words<std::uint64_t>(copy, original, eights_);
    copy_words<std::uint32_t>(copy, original, fours_);
    copy_words<std::uint8_t>(copy, original, ones_);
    for (const Value& value : values_) {
        value.type->copy(copy + value.place, original + value.place);
    }
    // Comes after all copying, since it looks at the copy's references. What is handed over are
    // addresses inside the copy, good only while that lives.
    for (const std::uint32_t place : references_) {
        auto* const reference = reinterpret_cast<AnyRef*>(copy + place);
        if (*reference) references.found_.push_back(reference);
    }
    for (const Value& list : lists_) references.holders_.emplace_back(copy + list.place, list.type);
}

}  // namespace engine
