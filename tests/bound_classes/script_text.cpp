#include "tests/bound_classes/script_text.h"

#include <algorithm>
#include <map>
#include <span>

#include "app/whole_client.h"
#include "engine/lua/type.h"
#include "engine/object/class_info.h"
#include "engine/object/describe.h"
#include "engine/scene/component.h"
#include "render/stack/sky_base.h"
#include "ui/toolkit/ui_widget.h"

namespace walk {
namespace {

// Gives the members of the abstract class an object to be tried on.
struct BareSky final : client::SkyBase {
    std::optional<Look> look() const override { return std::nullopt; }
    static void describe(engine::Describe<BareSky>& c) { c.base<SkyBase>(); }
};

using engine::ClassInfo;
using engine::lua::Member;
using engine::lua::Type;

// In each list of values the first is a plain one.
const Lines kIntegers{"1", "0", "-1", "2", "7", "33", "65536", "2^31-1", "-2^31", "2^53", "0/0"};
const Lines kNumbers{"1",   "0",    "-1",    "0.5", "1e-30", "65536",
                     "3e9", "1e30", "-1e30", "1/0", "-1/0",  "0/0"};
const Lines kTexts{"'x'",  "''",      "nil",       "('long '):rep(2000)", R"('\255\0\226\130')",
                   "'-1'", "'a/b.c'", "'%s{0}{[-'"};
const Lines kTables{"{}", "nil", "{ 1, 'x', true, {} }", "{ x = 0/0 }", "ring"};
const Lines kFunctions{"function() end", "nil", "function() fail() end",
                       "function() destroy(self) end", "function() return io.stdout end"};
const Lines kAnything{"'x'",
                      "1",
                      "nil",
                      "true",
                      "-1",
                      "2^31",
                      "0/0",
                      "''",
                      "function() end",
                      "{}",
                      "ring",
                      "self",
                      "io.stdout",
                      "value('Vector3', 0/0)",
                      "gone('SceneObject')"};

std::string of(const char* function, const std::string& name) {
    return function + ("('" + name + "')");
}

Lines values_of(const Type& type) {
    Lines values;
    switch (type.kind) {
        case Type::kBoolean:
            return {"true", "false"};
        case Type::kInteger:
            return kIntegers;
        case Type::kNumber:
            return kNumbers;
        case Type::kString:
            return kTexts;
        case Type::kTable:
            return kTables;
        case Type::kFunction:
        case Type::kAnyFunction:
            return kFunctions;
        case Type::kAny:
        case Type::kSpecial:
            return kAnything;
        case Type::kClass:
            return {"'Camera'", "nil", "'Transform'", "'Component'", "'Texture'", "'Time'", "'x'"};
        case Type::kObject: {
            const std::string name = type.info ? type.info().name() : "SceneObject";
            values = {of("new", name), "nil", of("gone", name), of("own", name)};
            if (name == "Rect") values.push_back("class('Rect').New(0/0, -1e30, 3e9, 1/0)");
            return values;
        }
        case Type::kValue:
            for (const std::string& number : kNumbers) {
                values.push_back("value('" + std::string(type.name) + "', " + number + ")");
            }
            return values;
        case Type::kOptional:
            values = values_of(*type.parts[0]);
            values.push_back("nil");
            return values;
        case Type::kList: {
            const Lines parts = values_of(*type.parts[0]);
            for (const std::string& part : parts) {
                values.push_back("{ " + parts[0] + ", " + part + ", " + parts[0] + " }");
            }
            values.insert(values.end(), {"{}", "{ " + parts[0] + " }"});
            return values;
        }
        case Type::kMap:
            for (const std::string& part : values_of(*type.parts[1])) {
                values.push_back("{ [" + values_of(*type.parts[0])[0] + "] = " + part + " }");
            }
            values.push_back("{}");
            return values;
    }
    return values;
}

bool is_property(const Member& member) {
    return member.kind == Member::kProperty || member.kind == Member::kStaticProperty;
}
bool reads_stack(const Member& member) {
    return !is_property(member) && member.type->kind == Type::kAnyFunction;
}

// The values for each of its arguments.
std::vector<Lines> arguments_of(const Member& member) {
    if (reads_stack(member)) return {kAnything, kAnything, kAnything};
    std::vector<Lines> arguments;
    if (!is_property(member)) {
        for (const Type* type : member.type->parameters()) arguments.push_back(values_of(*type));
    } else if (member.set) {
        arguments.push_back(values_of(*member.type));
    }
    return arguments;
}

Lines plain(const std::vector<Lines>& arguments) {
    Lines values;
    for (const Lines& choice : arguments) values.push_back(choice.front());
    return values;
}

// Without values, a property is read.
std::string use(const Member& member, std::span<const std::string> values,
                const std::string& self = "self") {
    std::string text = needs_object(member) ? self : of("class", member.owner->name());
    text += (member.kind == Member::kFunction ? ":" : ".") + std::string(member.name);
    if (is_property(member)) return values.empty() ? text : text + " = " + values[0];
    text += "(";
    for (const std::string& value : values) text += (&value == values.data() ? "" : ", ") + value;
    return text + ")";
}

std::string statement(const Member& member, std::span<const std::string> values) {
    return (is_property(member) && values.empty() ? "local _ = " : "") + use(member, values);
}

bool gives(const Member& member, const ClassInfo& info) {
    const Type* type = member.type;
    if (!is_property(member)) {
        if (reads_stack(member) || type->results().empty()) return false;
        type = type->results().front();
    }
    if (type->kind == Type::kOptional || type->kind == Type::kList) type = type->parts[0];
    return type->info && &type->info() == &info;
}

using Found = std::map<std::string, const ClassInfo*>;

void reach(const ClassInfo& info, Found& found);
void reach(const Type& type, Found& found) {
    if (type.info) reach(type.info(), found);
    for (const Type* part : type.parts) reach(*part, found);
}
void reach(const ClassInfo& info, Found& found) {
    if (!found.emplace(info.name(), &info).second) return;
    if (info.base()) reach(*info.base(), found);
    for (const auto nested : info.nested()) reach(nested(), found);
    for (const Member& member : info.members()) reach(*member.type, found);
}

}  // namespace

const std::vector<const ClassInfo*>& all_classes() {
    static const auto all = [] {
        client::add_all_classes();
        engine::Classes::add<BareSky>();
        Found found;
        for (const ClassInfo* info : engine::Classes::all()) reach(*info, found);
        std::vector<const ClassInfo*> classes;
        for (const auto& [name, info] : found) classes.push_back(info);
        return classes;
    }();
    return all;
}

bool needs_object(const Member& member) {
    return member.kind == Member::kFunction || member.kind == Member::kProperty;
}

Lines every_call(const Member& member) {
    const std::vector<Lines> arguments = arguments_of(member);
    Lines calls;
    const auto add = [&](std::span<const std::string> values) {
        const std::string call = statement(member, values);
        if (!std::ranges::count(calls, call)) calls.push_back(call);
    };
    add(plain(arguments));
    std::size_t most = 0;
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        Lines values = plain(arguments);
        for (const std::string& value : arguments[i]) {
            values[i] = value;
            add(values);
            if (reads_stack(member)) add(std::span(values).first(i + 1));
        }
        most = std::max(most, arguments[i].size());
    }
    for (std::size_t row = 1; row < most; ++row) {
        Lines values;
        for (const Lines& choice : arguments) {
            values.push_back(choice[choice.size() < most ? 0 : row]);
        }
        add(values);
    }
    add({});
    return calls;
}

std::string random_call(const Member& member, std::mt19937& random) {
    Lines values;
    for (const Lines& choice : arguments_of(member)) {
        values.push_back(choice[random() % 2 ? 0 : random() % choice.size()]);
    }
    return statement(member, values);
}

std::string every_read(const ClassInfo& info) {
    std::string text = info.base() ? every_read(*info.base()) : "";
    for (const Member& member : info.members()) {
        if (is_property(member)) text += "pcall(function() return " + use(member, {}) + " end)\n";
    }
    return text;
}

Lines ways_to_get(const ClassInfo& info) {
    Lines ways;
    const auto add_givers = [&](const ClassInfo& owner, auto fits) {
        for (const Member& member : owner.members()) {
            if (!fits(member) || !gives(member, info)) continue;
            const Lines values = is_property(member) ? Lines() : plain(arguments_of(member));
            ways.push_back(use(member, values, of("new", owner.name())));
        }
    };
    const auto named = [](std::string_view name) {
        return [name](const Member& member) { return member.name == name; };
    };
    add_givers(info, named("Instance"));
    add_givers(info, named("New"));
    if (info.is(engine::class_of<engine::Component>())) {
        if (info.make_object) ways.push_back(of("component", info.name()));
    } else if (info.make_object || info.make_record) {
        ways.push_back(of("make", info.name()));
    }
    for (const ClassInfo* other : all_classes()) {
        if (other->base() == &info) ways.push_back(of("new", other->name()));
    }
    for (const ClassInfo* other : all_classes()) add_givers(*other, [](auto&) { return true; });
    return ways;
}

// ---- AnyCalls ----

// The newest ones are the likeliest.
std::string AnyCalls::thing(const ClassInfo& info) {
    const unsigned number = one_in(4) ? random_() % 10000 : random_() % 3;
    return "any('" + info.name() + "', " + std::to_string(number) + ")";
}

std::string AnyCalls::value(const Type& type) {
    if (one_in(16)) return any_of(kAnything);
    const bool fits = !one_in(3);
    switch (type.kind) {
        case Type::kAny:
        case Type::kSpecial:
            if (fits) return thing(*any_of(cast_));
            break;
        case Type::kObject:
            if (fits) return thing(type.info ? type.info() : *any_of(cast_));
            break;
        case Type::kClass:
            if (fits) return "'" + any_of(cast_)->name() + "'";
            break;
        case Type::kFunction:
        case Type::kAnyFunction:
            if (fits) return "function() " + next() + " end";
            break;
        case Type::kString:
            if (fits) return "word(" + std::to_string(random_() % 10000) + ")";
            break;
        case Type::kInteger:
            if (fits) return std::to_string(random_() % 12);
            break;
        case Type::kNumber:
            if (fits) return std::to_string(random_() % 1000 / 50.0);
            break;
        case Type::kOptional:
            return value(*type.parts[0]);
        case Type::kList: {
            std::string list = "{ ";
            for (unsigned i = random_() % 5; i-- > 0;) list += value(*type.parts[0]) + ", ";
            return list + "}";
        }
        default:
            if (fits) return values_of(type).front();
    }
    return any_of(values_of(type));
}

void AnyCalls::change_cast() {
    const ClassInfo& first = *any_of(all_classes());
    Found known;
    const auto meet = [&known](const auto& meet, const Type& type) -> void {
        if (type.info) known.emplace(type.info().name(), &type.info());
        for (const Type* part : type.parts) meet(meet, *part);
    };
    for (const Member& member : first.members()) meet(meet, *member.type);
    cast_ = {&first, any_of(all_classes())};
    for (const auto& [name, info] : known) {
        if (random_() % known.size() < 4) cast_.push_back(info);
    }
}

std::string AnyCalls::next() {
    const ClassInfo& info = *any_of(cast_);
    if (one_in(50)) return "destroy(" + thing(info) + ")";
    if (one_in(30)) return "tap(" + thing(engine::class_of<client::UIWidget>()) + ")";
    if (one_in(15)) {
        return "at_end_of(" + thing(engine::class_of<engine::Component>()) + ", function() " +
               next() + " end)";
    }
    // Members of bases would else be most.
    const ClassInfo* owner = &info;
    while (owner->base() && (owner->members().empty() || one_in(4))) owner = owner->base();
    if (owner->members().empty()) return "self = " + thing(info);
    const Member& member = any_of(owner->members());

    Lines values;
    if (reads_stack(member)) {
        for (unsigned i = random_() % 5; i-- > 0;) values.push_back(value(*member.type));
    } else if (!is_property(member)) {
        for (const Type* type : member.type->parameters()) values.push_back(value(*type));
    } else if (member.set && !one_in(8)) {
        values.push_back(value(*member.type));
    }
    const std::string call = use(member, values);
    const bool sets = is_property(member) && !values.empty();
    return "self = " + thing(info) + " " + (sets ? call : "keep(" + call + ")");
}

}  // namespace walk
