// `ClassInfo`: what the engine knows of one described class. Content, copies of objects, look-ups
// by name, messages and the script binding all work from it and from nothing else.
//
// `class_of<T>()` gives a class its info, made on first use from `T::describe` (see `describe.h`).
// `Classes` finds the infos by name: each folder lists its classes once, at start-up.
#pragma once

#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/lua/member.h"
#include "engine/object/field_type.h"
#include "engine/object/object.h"
#include "engine/object/value.h"

namespace engine {

class FieldCopy;

// One stored field. `at` gives its place inside an object of the class.
struct Field {
    std::string_view name;
    void* (*at)(void* self);
    const FieldType* type;
};

// An operation that messages and stored callbacks reach by name.
struct Handler {
    std::string_view name;
    std::size_t parameters;
    // False when the arguments are too few or don't fit the parameters; then nothing was called.
    // Arguments that it doesn't take are left out.
    bool (*run)(void* self, std::span<const Value> arguments);

    bool call(void* self, const Value& argument = {}) const { return run(self, {&argument, 1}); }
};

// A container among a class's members, for reports on memory.
struct Collection {
    std::string_view name;
    std::size_t (*count)(const void* self);
    std::size_t (*capacity)(const void* self);  // null unless it is a vector
};

class ClassInfo {
public:
    const std::string& name() const { return name_; }
    const ClassInfo* base() const { return base_; }
    const ClassInfo& root() const { return *line_.front(); }
    bool is(const ClassInfo& wanted) const {
        return this == &wanted || (wanted.depth_ < line_.size() && line_[wanted.depth_] == &wanted);
    }

    // Makes an object, or a record in shared ownership; null for classes that can't be made so.
    Object* (*make_object)() = nullptr;
    std::shared_ptr<void> (*make_record)() = nullptr;

    // Those of the bases first.
    template <typename Visit>
    void each_field(Visit visit) const {
        for (const ClassInfo* info : line_) {
            for (const Field& field : info->fields_) visit(field);
        }
    }

    // The handler of that name, also a base's; null when there is none.
    const Handler* handler(std::string_view name) const;

    // The components that one of this class can't be without.
    std::span<const ClassInfo& (*const)()> needs() const { return needs_; }

    // Which life-cycle steps the class has, as the scene defines the bits.
    unsigned steps() const { return steps_; }

    // Own ones only, in order of description.
    std::span<const Collection> collections() const { return collections_; }

    // What scripts see, own members only, in order of description.
    std::span<const lua::Member> members() const { return members_; }
    std::span<const lua::Constant> constants() const { return constants_; }
    std::span<const lua::Enumeration> enumerations() const { return enumerations_; }
    std::span<const ClassInfo& (*const)()> nested() const { return nested_; }

private:
    template <typename T>
    friend class Describe;
    friend class FieldCopy;

    std::string name_;
    const ClassInfo* base_ = nullptr;
    std::size_t depth_ = 0;
    std::vector<const ClassInfo*> line_;  // from the root down to this class
    std::vector<Field> fields_;
    std::unordered_map<std::string_view, Handler> handlers_;  // with the bases'
    std::vector<const ClassInfo& (*)()> needs_;
    std::vector<const ClassInfo& (*)()> nested_;
    std::vector<Collection> collections_;
    std::vector<lua::Member> members_;
    std::vector<lua::Constant> constants_;
    std::vector<lua::Enumeration> enumerations_;
    unsigned steps_ = 0;
    mutable const FieldCopy* field_copy_ = nullptr;  // made on first use, and never freed
};

class Classes {
public:
    template <typename... T>
    static void add() {
        (add(class_of<T>()), ...);
    }
    // The same class may come again; another one of its name throws `std::logic_error`.
    static void add(const ClassInfo& info);

    // Null when no such class was added.
    static const ClassInfo* find(std::string_view name);
    static std::vector<const ClassInfo*> all();  // in the order of their names
};

}  // namespace engine
