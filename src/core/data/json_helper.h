// JSON as text, tree and records.
//
//     const Json list = JsonHelper::ToObject(text);
//     const auto info = JsonHelper::ToObjectByPath<EngineInfo>(path);
//     JsonHelper::ToJson(info)
//
// A record takes part through two functions beside it:
//
//     void to_json(Json& json, const EngineInfo& info);
//     void from_json(const Json& json, EngineInfo& info);
//
// Trees keep the order of their members. Text that doesn't parse or doesn't fit the record throws
// `JsonError`, a file that can't be read `std::system_error`. Keeps no state; any thread.
#pragma once

#include <cstdint>
#include <istream>
#include <memory>
#include <nlohmann/json.hpp>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "core/data/ordered_members.h"
#include "engine/math.h"

namespace client {

// How a tree's values are read. Files and answers may hold any number where a whole one is wanted.
template <typename T, typename = void>
struct JsonValue : nlohmann::adl_serializer<T> {};
template <typename T>
requires((std::is_integral_v<T> && !std::is_same_v<T, bool>) ||
         std::is_enum_v<T>) struct JsonValue<T> : nlohmann::adl_serializer<T> {
    template <typename Tree>
    static void from_json(const Tree& tree, T& value) {
        if (tree.is_number_float()) {
            value = engine::number_cast<T>(tree.template get<double>());
        } else {
            nlohmann::adl_serializer<T>::from_json(tree, value);
        }
    }
};

using Json = nlohmann::basic_json<OrderedMembers, std::vector, std::string, bool, std::int64_t,
                                  std::uint64_t, double, std::allocator, JsonValue>;
using JsonError = nlohmann::json::exception;

class JsonHelper {
public:
    // Indented text.
    static std::string ToJson(const Json& tree);

    // Text may also be an enciphered buffer, while those are in use.
    template <typename T = Json>
    static T ToObject(std::string_view json) {
        return parse(json).get<T>();
    }
    template <typename T>
    static T ToObject(std::istream& reader) {
        return parse(reader).get<T>();
    }
    template <typename T = Json>
    static T ToObjectByPath(const std::string& path) {
        return parse_file(path).get<T>();
    }

    static bool JsonDataContainsKey(const Json& data, std::string_view key) {
        return data.contains(key);
    }

private:
    static Json parse(std::string_view json);
    static Json parse(std::istream& reader);
    static Json parse_file(const std::string& path);
};

}  // namespace client
