/*
 * Turns the device's language code into the name by which the scripts' language table knows it, or
 * into "Unknown" for a code that `kLanguages` lacks.
 */
#include <algorithm>
#include <string_view>

#include "engine/application/device.h"
#include "platform/zdevice.h"

namespace client {
namespace {

struct Language {
    std::string_view code, name;
};

// The names are keys of the scripts' language table.
constexpr Language kLanguages[] = {
    {"af", "Afrikaans"},  {"ar", "Arabic"},     {"be", "Belarusian"},
    {"bg", "Bulgarian"},  {"ca", "Catalan"},    {"cs", "Czech"},
    {"da", "Danish"},     {"de", "German"},     {"el", "Greek"},
    {"en", "English"},    {"es", "Spanish"},    {"et", "Estonian"},
    {"eu", "Basque"},     {"fi", "Finnish"},    {"fo", "Faroese"},
    {"fr", "French"},     {"he", "Hebrew"},     {"hu", "Hungarian"},
    {"id", "Indonesian"}, {"is", "Icelandic"},  {"it", "Italian"},
    {"ja", "Japanese"},   {"ko", "Korean"},     {"lt", "Lithuanian"},
    {"lv", "Latvian"},    {"nl", "Dutch"},      {"no", "Norwegian"},
    {"pl", "Polish"},     {"pt", "Portuguese"}, {"ro", "Romanian"},
    {"ru", "Russian"},    {"sk", "Slovak"},     {"sl", "Slovenian"},
    {"sv", "Swedish"},    {"th", "Thai"},       {"tr", "Turkish"},
    {"uk", "Ukrainian"},  {"vi", "Vietnamese"}, {"zh", "ChineseSimplified"},
};

}  // namespace

std::string ZDevice::getSystemLanguage() const {
    const std::string& code = engine::Device::current().language;
    // Has to be tested apart, since the table's one Chinese row, "zh", gives "ChineseSimplified".
    // The search below matches whole codes: "pt" gives "Portuguese", but a code with a region,
    // such as "pt-br", would give "Unknown".
    if (code == "zh-hant") return "ChineseTraditional";
    const auto found = std::ranges::find(kLanguages, code, &Language::code);
    return std::string(found == std::end(kLanguages) ? "Unknown" : found->name);
}

}  // namespace client
