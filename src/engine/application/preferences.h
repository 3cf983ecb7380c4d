// `Preferences`: the few values that the game remembers about its player, texts and numbers by key.
//
//     Preferences::set_number("volume", 0.5);
//     Preferences::save();
//
// They are read from "preferences.json" in the persistent folder on first use, and written there
// by `save`, and when the game pauses or quits. A file that can't be read is logged, and counts as
// empty.
#pragma once

#include <string>
#include <string_view>

namespace engine {

template <typename T>
class Describe;

class Preferences {
public:
    static bool has(std::string_view key);

    // `otherwise` when there is none of that key, or one of the other kind.
    static std::string text(std::string_view key, std::string_view otherwise = "");
    static double number(std::string_view key, double otherwise = 0);

    static void set_text(std::string_view key, std::string_view text);
    static void set_number(std::string_view key, double number);
    static void remove(std::string_view key);
    static void clear();

    // False, with a logged error, when the file can't be written; the old one is then kept.
    static bool save();
    static void save_changes();  // if there are any

    // Forgets what wasn't saved.
    static void reload();

    static void describe(Describe<Preferences>& c);
};

}  // namespace engine
