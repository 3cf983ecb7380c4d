/*
 * Keeps the values in memory and beside them a copy of what the file holds. Reading and changing
 * both go through `values()`, which loads the file on first use. `save` writes the whole map to a
 * new file, puts that in place of the old one and then brings the copy up to date; `save_changes`
 * compares the two to see whether there is anything to write.
 */
#include "engine/application/preferences.h"

#include <fstream>
#include <iterator>
#include <map>
#include <nlohmann/json.hpp>
#include <optional>
#include <variant>

#include "engine/application/application.h"
#include "engine/application/disk.h"
#include "engine/application/log.h"
#include "engine/json_text.h"
#include "engine/object/describe.h"
#include "engine/reset.h"

namespace engine {
namespace {

using Values = std::map<std::string, std::variant<double, std::string>, std::less<>>;

// Empty until first use and again after `reload`, so that the next access reads the file anew.
std::optional<Values> loaded;
Values in_file;

std::string file_name() { return Application::folders.persistent + "/preferences.json"; }

// The handler covers the whole body: text that doesn't parse and a root that isn't an object both
// end there. A missing file returns earlier and logs nothing, as on a first start.
Values load() try {
    Values values;
    std::ifstream file(file_name());
    if (!file) return values;
    const auto json = parse_json<nlohmann::json>(std::string(std::istreambuf_iterator(file), {}));
    for (const auto& [key, value] : json.get_ref<const nlohmann::json::object_t&>()) {
        // Values of other kinds, such as true or a list, are passed over, so the next `save`
        // writes the file without them.
        if (value.is_number()) values[key] = value.get<double>();
        if (value.is_string()) values[key] = value.get<std::string>();
    }
    return values;
} catch (const std::exception&) {
    log_error(file_name() + " is damaged");
    return {};
}

Values& values() {
    // Both start out equal. After a damaged file both are empty, so `save_changes` leaves that
    // file alone until a value is set.
    if (!loaded) loaded = in_file = load();
    return *loaded;
}

template <typename T>
const T* find(std::string_view key) {
    const auto found = values().find(key);
    // A value of the other kind gives null as a missing one does: asking for the text of a key
    // that holds 0.5 yields `otherwise`. The pointer leads into the map and holds only until the
    // entry changes.
    return found == values().end() ? nullptr : std::get_if<T>(&found->second);
}

const Reset reset{loaded, in_file};

}  // namespace

bool Preferences::has(std::string_view key) { return values().contains(key); }

std::string Preferences::text(std::string_view key, std::string_view otherwise) {
    const auto* text = find<std::string>(key);
    return std::string(text ? *text : otherwise);
}

double Preferences::number(std::string_view key, double otherwise) {
    const auto* number = find<double>(key);
    return number ? *number : otherwise;
}

void Preferences::set_text(std::string_view key, std::string_view text) {
    // A key has one value of one kind, so a text replaces a number of the same key.
    values().insert_or_assign(std::string(key), std::string(text));
}

void Preferences::set_number(std::string_view key, double number) {
    values().insert_or_assign(std::string(key), number);
}

void Preferences::remove(std::string_view key) {
    const auto found = values().find(key);
    if (found != values().end()) values().erase(found);
}

void Preferences::clear() { values().clear(); }

bool Preferences::save() {
    nlohmann::json json = nlohmann::json::object();
    for (const auto& [key, value] : values()) {
        std::visit([&, &name = key](const auto& held) { json[name] = held; }, value);
    }
    // Written beside the old file first, so that a failure halfway leaves the old one whole.
    Placing saved{.beside = file_name() + ".new", .place = file_name()};
    std::ofstream file(saved.beside);
    // Bytes that aren't valid UTF-8 are replaced; by default `dump` would throw on them.
    file << json.dump(4, ' ', false, nlohmann::json::error_handler_t::replace) << '\n';
    // Closing writes out what is still buffered, so a full disk may show only here; the stream is
    // tested afterwards.
    file.close();
    if (file) put_in_place({&saved, 1});
    if (file && !saved.error) {
        // Only after success: after a failure the two still differ, and `save_changes` tries
        // again.
        in_file = values();
        return true;
    }
    log_error(file_name() + " can't be written");
    return false;
}

void Preferences::save_changes() {
    // When nothing was loaded nothing can have changed, and the file needn't be read just to
    // compare.
    if (loaded && *loaded != in_file) save();
}

void Preferences::reload() { loaded.reset(); }

void Preferences::describe(Describe<Preferences>& c) {
    c.function<&Preferences::has>("Has", "key")
        .function<[](std::string_view key, std::optional<std::string> otherwise) {
            return text(key, otherwise.value_or(""));
        }>("GetText", "key, otherwise")
        .function<[](std::string_view key, std::optional<double> otherwise) {
            return number(key, otherwise.value_or(0));
        }>("GetNumber", "key, otherwise")
        .function<&Preferences::set_text>("SetText", "key, text")
        .function<&Preferences::set_number>("SetNumber", "key, number")
        .function<&Preferences::remove>("Remove", "key")
        .function<&Preferences::clear>("Clear")
        .function<&Preferences::save>("Save");
}

}  // namespace engine
