// `Localization`: texts by key in the player's language, for the toolkit's own controls. The game's
// texts come from its scripts, which don't see this class.
//
//     Localization::set_language("Deutsch");       // is remembered in the preferences
//     Localization::Get("hello");                  // "Hallo"
//
// The first question loads the resource "Localization", a table with a column for each language;
// without one, the file of pairs that is named as the language (`byte_reader.h` has both forms).
// Each change of language calls `onLocalize`, and sends "OnLocalize" to everything under a UI root.
// Main thread.
#pragma once

#include <functional>
#include <string_view>

#include "core/text/format.h"
#include "ui/toolkit/callback_field.h"
#include "ui/toolkit/localization/byte_reader.h"

namespace engine {
class TextAsset;
}

namespace client {

class Localization {
public:
    using Bytes = std::span<const std::uint8_t>;
    using Pairs = ByteReader::Pairs;
    using Table = std::map<std::string, std::vector<std::string>, std::less<>>;

    // Gives a file by its name, in place of `engine::Resources`.
    static inline std::function<std::optional<std::vector<std::uint8_t>>(std::string_view)>
        loadFunction;
    static inline CallbackField<> onLocalize;
    static inline bool localizationHasBeenSet = false;  // a load has been tried
    static constexpr bool isActive = true;

    // With touches the key + " Mobile" goes first, with a controller the key + " Controller". An
    // empty text gives the first language's, an unknown key itself; none when nothing is loaded.
    static std::optional<std::string> Get(std::string_view key);
    static std::optional<std::string> Localize(std::string_view key) { return Get(key); }
    // A text that doesn't fit the arguments is logged, and given as it stands.
    template <typename... Args>
    static std::optional<std::string> Format(std::string_view key, const Args&... args) {
        return formatted(key, {FormatArg(args)...});
    }
    static bool Exists(std::string_view key);

    static std::string language();
    static void set_language(std::string name);  // stays as it was when the table lacks it
    static std::vector<std::string> knownLanguages();
    static const Table& dictionary();
    static void set_dictionary(Table table);

    // With `merge`, and from within `onLocalize`, its columns and rows join those that are there.
    static bool LoadCSV(Bytes bytes, bool merge = false);
    static bool LoadCSV(const engine::TextAsset& asset, bool merge = false);

    // Makes that language the only one.
    static void Load(const engine::TextAsset& asset);  // named as the language
    static void Set(std::string language, Bytes bytes);
    static void Set(std::string language, Pairs pairs);
    // One pair, until the language changes. The table's row of that key goes first.
    static void Set(std::string key, std::string_view value);

    // Goes before everything else, in every language. An empty value takes it back.
    static void ReplaceKey(std::string key, std::string value);
    static void ClearReplacements();

private:
    static std::optional<std::string> formatted(std::string_view key,
                                                std::initializer_list<FormatArg> args);
};

}  // namespace client
