/*
 * Turns the descriptions of the bound classes into the text of an annotated Lua file. `Writer`
 * first maps enumeration types to their owners, then gives all classes that scripts can name their
 * full names, nested ones included, and only then writes them one by one. Writing a type's name
 * can meet a class for the first time; it then joins the end of `classes_`, where the same loop
 * gets to it later. The full names must therefore be known before the first class is written, or a
 * class would be stuck with its bare name.
 */
#include "script/reference.h"

#include <algorithm>
#include <cctype>
#include <iomanip>
#include <map>
#include <set>
#include <sstream>

#include "engine/lua/parameter_names.h"
#include "engine/lua/type.h"
#include "engine/object/class_info.h"
#include "script/bound_classes.h"

namespace client {
namespace {

using engine::ClassInfo;
using engine::lua::Member;
using engine::lua::ParameterName;
using engine::lua::Type;
using Types = std::span<const Type* const>;

// "UILabel" gives "uiLabel".
std::string as_variable(std::string name) {
    // Digits, underscores and the end of the name count as upper case too, so a name such as "UI"
    // is lowered as a whole.
    const auto upper = [&name](std::size_t i) {
        return i >= name.size() || !std::islower(static_cast<unsigned char>(name[i]));
    };
    // The first letter is always lowered, a later one only if no lower-case letter follows. In
    // "UILabel", "U" and "I" are lowered, but "L" stands before "a" and ends the loop. In
    // "Transform" the loop ends at "r".
    for (std::size_t i = 0; i < name.size() && upper(i) && (i == 0 || upper(i + 1)); ++i) {
        name[i] = static_cast<char>(std::tolower(static_cast<unsigned char>(name[i])));
    }
    return name;
}

std::string word_for(const Type& type) {
    switch (type.kind) {
        case Type::kBoolean:
            return "flag";
        case Type::kInteger:
        case Type::kNumber:
            return "number";
        case Type::kString:
            return "text";
        case Type::kClass:
            return "class";
        case Type::kObject:
            return type.info ? as_variable(type.info().name()) : "object";
        case Type::kValue:
            return as_variable(type.name);
        case Type::kOptional:
            // An optional value is named like the value itself, so an optional string is also
            // "text".
            return word_for(*type.parts[0]);
        case Type::kList:
            return "list";
        case Type::kFunction:
        case Type::kAnyFunction:
            return "callback";
        default:
            return "value";
    }
}

struct Parameter {
    std::string name;
    std::string_view own;  // the names of a callback's own parameters
};

// As the description names them, and else after their types: those that would be named alike are
// numbered.
std::vector<Parameter> named(Types types, std::string_view names) {
    std::vector<Parameter> parameters;
    for (const ParameterName& name : engine::lua::parameter_names(names)) {
        parameters.push_back({std::string(name.name), name.own});
    }
    // Names from the description are taken as they are, without a look at `types`. Callers use a
    // parameter's position as an index into the type's `parts`, so a description must not name
    // more parameters than the type has.
    if (!parameters.empty()) return parameters;
    std::vector<std::string> words;
    for (const Type* type : types) words.push_back(word_for(*type));
    std::map<std::string, int> seen;
    for (std::string word : words) {
        // `word` is a copy, so the numbers added to it don't disturb the counting in `words`. An
        // integer, a string and a number give "number1", "text" and "number2"; a word that occurs
        // once stays without a number.
        if (std::ranges::count(words, word) > 1) {
            const int number = ++seen[word];
            if (word.back() >= '0' && word.back() <= '9') word += '_';  // vector3_1
            word += std::to_string(number);
        }
        parameters.push_back({word, {}});
    }
    return parameters;
}

std::string joined(const std::vector<std::string>& words) {
    std::string text;
    for (const std::string& word : words) text += (text.empty() ? "" : ", ") + word;
    return text;
}

class Writer {
public:
    Writer() {
        for (const ClassInfo* info : engine::Classes::all()) {
            for (const auto& known : info->enumerations()) {
                // Enumerations are recognised by the address of their `Type`. If several classes
                // list the same one, the first keeps it.
                enumerations_.try_emplace(known.type, info, known.name);
            }
        }
    }

    std::string write() {
        // Booleans have to come out as `true` and `false` to be Lua. Fifteen digits keep more of a
        // number than the stream's usual six, and still write 0.1 as 0.1.
        out_ << std::boolalpha << std::setprecision(15);
        out_ << "---@meta\n-- What the client offers to scripts. Written by its build.\n\n";
        std::set<std::string_view> modules;
        for (const auto* list : {&first_classes, &queued_classes}) {
            for (const auto& [module, info] : known_classes(*list)) {
                // Module "Engine" and class "Transform" give "Engine.Transform"; a class without a
                // module keeps its bare name.
                meet(*info, std::string(module) + (module.empty() ? "" : ".") + info->name());
                if (!module.empty()) modules.insert(module);
            }
        }
        // `meet` appends to `classes_` while this runs, so that classes nested in nested ones get
        // their turn too. That calls for an index, as growth would invalidate iterators; `outer`
        // refers to the description, not to the vector's element, and stays valid.
        for (std::size_t i = 0; i < classes_.size(); ++i) {
            const ClassInfo& outer = *classes_[i];
            for (const auto inner : outer.nested()) {
                meet(inner(), names_[&outer] + "." + inner().name());
            }
            // A module that is also a class gets its table from `write_class`, and would otherwise
            // be declared twice.
            modules.erase(names_[&outer]);
        }
        // The set is sorted, so a module comes before those inside it, whose lines need its table.
        for (const std::string_view module : modules) out_ << module << " = {}\n";

        // Whatever lies beyond this mark was first met as a base or in a type, while other classes
        // were being written.
        const std::size_t named = classes_.size();
        for (std::size_t i = 0; i < classes_.size(); ++i) {
            // Reached only if the writing has added classes, so there is no heading without
            // something below it.
            if (i == named)
                out_ << "\n-- Scripts can't name the following classes.\nlocal met = {}\n";
            write_class(*classes_[i], i < named ? "" : "met.");
        }
        return out_.str();
    }

private:
    // The first name that a class is met by stays.
    std::string meet(const ClassInfo& info, const std::string& name) {
        const auto [known, is_new] = names_.emplace(&info, name);
        if (is_new) classes_.push_back(&info);
        return known->second;
    }
    // More than a lookup: a class not met so far is queued here to be written as well.
    std::string name_of(const ClassInfo& info) { return meet(info, info.name()); }

    // With the names of its parameters, when it is a callback that has some.
    std::string name_of(const Type& type, std::string_view own = {}) {
        switch (type.kind) {
            case Type::kAny:
                return "any";
            case Type::kBoolean:
                return "boolean";
            case Type::kInteger:
                return name_of_number(type);
            case Type::kNumber:
                return "number";
            case Type::kString:
                return "string";
            case Type::kTable:
                return "table";
            case Type::kClass:
                return "table|string";
            case Type::kObject:
                return type.info ? name_of(type.info()) : "any";
            case Type::kValue:
            case Type::kSpecial:
                return type.name;
            case Type::kOptional:
                // The names are handed on, so an optional callback still shows its parameters.
                return part_of(type, 0, own) + "?";
            case Type::kList:
                return part_of(type, 0) + "[]";
            case Type::kMap:
                return "table<" + part_of(type, 0) + ", " + part_of(type, 1) + ">";
            case Type::kFunction:
                return signature(type, own);
            case Type::kAnyFunction:  // told only where its description has brackets
                // The test is for a pointer, not for length: empty brackets give "fun()", while
                // the default view has no address and gives "function".
                return own.data() ? "fun(" + std::string(own) + ")" : "function";
        }
        return "any";
    }

    std::string name_of_number(const Type& type) {
        const auto found = enumerations_.find(&type);
        if (found == enumerations_.end()) return "integer";
        const auto& [owner, name] = found->second;
        // Naming the owner also queues it, so an enumeration that is only used in a signature
        // still gets written, with its class.
        return name_of(*owner) + "." + std::string(name);
    }

    std::string part_of(const Type& type, std::size_t index, std::string_view own = {}) {
        const std::string name = name_of(*type.parts[index], own);
        // Without brackets, a following "?" or "[]" could be read as part of the inner type. A
        // list of optional strings becomes "(string?)[]", and an optional callback "(fun(text:
        // string))?".
        return name.find_first_of("|(?") == name.npos ? name : "(" + name + ")";
    }

    std::string signature(const Type& function, std::string_view names) {
        std::vector<std::string> parameters, results;
        for (const auto& [name, own] : named(function.parameters(), names)) {
            // The size before the push is the index of the parameter at hand.
            parameters.push_back(name + ": " + name_of(*function.parts[parameters.size()], own));
        }
        for (const Type* result : function.results()) results.push_back(name_of(*result));
        return "fun(" + joined(parameters) + ")" + (results.empty() ? "" : ": ") + joined(results);
    }

    void write_class(const ClassInfo& info, const std::string& place) {
        // For a class that scripts can't name the two differ: the annotation says "Name", the
        // table is "met.Name".
        const std::string name = name_of(info), table = place + name;
        out_ << "\n---@class " << name;
        if (info.base()) out_ << " : " << name_of(*info.base());
        out_ << "\n";
        // Functions wait until the table's line is out, because the `@field` lines must stay
        // together with `@class` above that line.
        std::vector<const Member*> functions;
        for (const Member& member : info.members()) {
            if (member.kind == Member::kFunction || member.kind == Member::kStaticFunction) {
                functions.push_back(&member);
                // Placed above the class's table, this describes a call of the class itself; `New`
                // is also written as a function further down.
                if (member.name == "New") out_ << "---@overload " << call_of(member) << "\n";
                continue;
            }
            std::vector<std::string> notes;
            if (member.kind == Member::kStaticProperty) notes.push_back("of the class");
            if (!member.set) notes.push_back("read only");
            out_ << "---@field " << member.name << " " << name_of(*member.type, member.parameters)
                 << (notes.empty() ? "" : " # ") << joined(notes) << "\n";
        }
        out_ << table << " = {}\n";
        write_constants(info, table);
        for (const Member* function : functions) write_function(*function, table);
    }

    std::string call_of(const Member& function) {
        return function.type->kind == Type::kFunction
                   ? signature(*function.type, function.parameters)
                   : "fun(...): any";
    }

    void write_constants(const ClassInfo& info, const std::string& table) {
        for (const auto& [name, value] : info.constants()) {
            out_ << table << "." << name << " = ";
            // Texts need quotes and escapes to be Lua; numbers and booleans go out as they are.
            if (const auto* text = std::get_if<std::string_view>(&value)) {
                out_ << std::quoted(*text) << "\n";
            } else {
                std::visit([this](auto plain) { out_ << plain << "\n"; }, value);
            }
        }
        for (const auto& [name, type, values] : info.enumerations()) {
            out_ << "\n---@enum " << name_of(info) << "." << name << "\n"
                 << table << "." << name << " = {\n";
            for (const auto& [key, number] : values) {
                // Keys in brackets and quotes remain valid Lua even if they are reserved words,
                // such as "end".
                out_ << "    [" << std::quoted(key) << "] = " << number << ",\n";
            }
            out_ << "}\n";
        }
    }

    void write_function(const Member& member, const std::string& table) {
        const Type& type = *member.type;
        // Such a function takes its arguments from the stack itself, so their types aren't known:
        // parameters and results become "any", and without named parameters it takes "...".
        const bool reads_stack = type.kind == Type::kAnyFunction;
        std::vector<std::string> names;
        out_ << "\n";
        for (const auto& [name, own] : named(type.parameters(), member.parameters)) {
            // `parts` is touched only for functions with a typed signature; the number of names so
            // far is the index.
            out_ << "---@param " << name << " "
                 << (reads_stack ? "any" : name_of(*type.parts[names.size()], own)) << "\n";
            names.push_back(name);
        }
        for (const Type* result : type.results()) out_ << "---@return " << name_of(*result) << "\n";
        if (reads_stack) {
            out_ << "---@return any ...\n";
            if (names.empty()) names = {"..."};
        }
        out_ << "function " << table << (member.kind == Member::kFunction ? ":" : ".")
             << member.name << "(" << joined(names) << ") end\n";
    }

    std::ostringstream out_;
    std::vector<const ClassInfo*> classes_;  // in the order they were met
    // Holds the same classes as `classes_`, so being in here means that a class is already queued.
    std::map<const ClassInfo*, std::string> names_;
    // The names are views into the class descriptions, which have to outlive the writer.
    std::map<const Type*, std::pair<const ClassInfo*, std::string_view>> enumerations_;
};

}  // namespace

std::string script_reference() { return Writer().write(); }

}  // namespace client
