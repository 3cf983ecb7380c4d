#include "script/reference.h"

#include <algorithm>
#include <cctype>
#include <iomanip>
#include <map>
#include <set>
#include <sstream>

#include "engine/lua/type.h"
#include "engine/object/class_info.h"
#include "script/bound_classes.h"

namespace client {
namespace {

using engine::ClassInfo;
using engine::lua::Member;
using engine::lua::Type;
using Types = std::span<const Type* const>;

// "UILabel" gives "uiLabel".
std::string as_variable(std::string name) {
    const auto upper = [&name](std::size_t i) {
        return i >= name.size() || !std::islower(static_cast<unsigned char>(name[i]));
    };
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

// Those that would be named alike are numbered.
std::vector<std::string> names_for(Types parameters) {
    std::vector<std::string> words;
    for (const Type* type : parameters) words.push_back(word_for(*type));
    std::vector<std::string> names = words;
    std::map<std::string, int> seen;
    for (std::string& name : names) {
        if (std::ranges::count(words, name) == 1) continue;
        const int number = ++seen[name];
        if (name.back() >= '0' && name.back() <= '9') name += '_';  // vector3_1
        name += std::to_string(number);
    }
    return names;
}

std::string joined(const std::vector<std::string>& words) {
    std::string text;
    for (const std::string& word : words) text += (text.empty() ? "" : ", ") + word;
    return text;
}

class Writer {
public:
    std::string write() {
        out_ << std::boolalpha << std::setprecision(15);
        out_ << "---@meta\n-- What the client offers to scripts. Written by its build.\n\n";
        std::set<std::string_view> modules;
        for (const auto* list : {&first_classes, &queued_classes}) {
            for (const auto& [module, info] : known_classes(*list)) {
                meet(*info, std::string(module) + (module.empty() ? "" : ".") + info->name());
                if (!module.empty()) modules.insert(module);
            }
        }
        for (std::size_t i = 0; i < classes_.size(); ++i) {
            const ClassInfo& outer = *classes_[i];
            for (const auto inner : outer.nested()) {
                meet(inner(), names_[&outer] + "." + inner().name());
            }
            modules.erase(names_[&outer]);
        }
        for (const std::string_view module : modules) out_ << module << " = {}\n";

        const std::size_t named = classes_.size();
        for (std::size_t i = 0; i < classes_.size(); ++i) {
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
    std::string name_of(const ClassInfo& info) { return meet(info, info.name()); }

    std::string name_of(const Type& type) {
        switch (type.kind) {
            case Type::kAny:
                return "any";
            case Type::kBoolean:
                return "boolean";
            case Type::kInteger:
                return "integer";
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
                return part_of(type, 0) + "?";
            case Type::kList:
                return part_of(type, 0) + "[]";
            case Type::kMap:
                return "table<" + part_of(type, 0) + ", " + part_of(type, 1) + ">";
            case Type::kFunction:
                return signature(type);
            case Type::kAnyFunction:
                return "function";
        }
        return "any";
    }

    std::string part_of(const Type& type, std::size_t index) {
        const std::string name = name_of(*type.parts[index]);
        return name.find_first_of("|(?") == name.npos ? name : "(" + name + ")";
    }

    std::string signature(const Type& function) {
        std::vector<std::string> parameters = names_for(function.parameters()), results;
        for (std::size_t i = 0; i < parameters.size(); ++i) {
            parameters[i] += ": " + name_of(*function.parts[i]);
        }
        for (const Type* result : function.results()) results.push_back(name_of(*result));
        return "fun(" + joined(parameters) + ")" + (results.empty() ? "" : ": ") + joined(results);
    }

    void write_class(const ClassInfo& info, const std::string& place) {
        const std::string name = name_of(info), table = place + name;
        out_ << "\n---@class " << name;
        if (info.base()) out_ << " : " << name_of(*info.base());
        out_ << "\n";
        std::vector<const Member*> functions;
        for (const Member& member : info.members()) {
            if (member.kind == Member::kFunction || member.kind == Member::kStaticFunction) {
                functions.push_back(&member);
                if (member.name == "New") out_ << "---@overload " << call_of(*member.type) << "\n";
                continue;
            }
            std::vector<std::string> notes;
            if (member.kind == Member::kStaticProperty) notes.push_back("of the class");
            if (!member.set) notes.push_back("read only");
            out_ << "---@field " << member.name << " " << name_of(*member.type)
                 << (notes.empty() ? "" : " # ") << joined(notes) << "\n";
        }
        out_ << table << " = {}\n";
        write_constants(info, table);
        for (const Member* function : functions) write_function(*function, table);
    }

    std::string call_of(const Type& function) {
        return function.kind == Type::kFunction ? signature(function) : "fun(...): any";
    }

    void write_constants(const ClassInfo& info, const std::string& table) {
        for (const auto& [name, value] : info.constants()) {
            out_ << table << "." << name << " = ";
            if (const auto* text = std::get_if<std::string_view>(&value)) {
                out_ << std::quoted(*text) << "\n";
            } else {
                std::visit([this](auto plain) { out_ << plain << "\n"; }, value);
            }
        }
        for (const auto& [name, values] : info.enumerations()) {
            out_ << "\n---@enum " << table << "." << name << "\n"
                 << table << "." << name << " = {\n";
            for (const auto& [key, number] : values) {
                out_ << "    [" << std::quoted(key) << "] = " << number << ",\n";
            }
            out_ << "}\n";
        }
    }

    void write_function(const Member& member, const std::string& table) {
        const Type& type = *member.type;
        std::vector<std::string> names = names_for(type.parameters());
        out_ << "\n";
        for (std::size_t i = 0; i < names.size(); ++i) {
            out_ << "---@param " << names[i] << " " << name_of(*type.parts[i]) << "\n";
        }
        for (const Type* result : type.results()) out_ << "---@return " << name_of(*result) << "\n";
        if (type.kind == Type::kAnyFunction) {
            out_ << "---@return any ...\n";
            names = {"..."};
        }
        out_ << "function " << table << (member.kind == Member::kFunction ? ":" : ".")
             << member.name << "(" << joined(names) << ") end\n";
    }

    std::ostringstream out_;
    std::vector<const ClassInfo*> classes_;  // in the order they were met
    std::map<const ClassInfo*, std::string> names_;
};

}  // namespace

std::string script_reference() { return Writer().write(); }

}  // namespace client
