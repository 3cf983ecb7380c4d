/*
 * Finds the text of a key in the current language and loads the texts on first use. The functions
 * share their state: a table whose rows follow the order of mLanguages, a set of pairs for one
 * language, and replacements that outrank both. Get loads if need be, settles the column of the
 * language, then searches the replacements, the table and the pairs in that order. A change of
 * language goes through LoadAndSelect, which stores the choice and tells the listeners once the
 * language is found. LoadCSV either replaces the table or merges into it.
 */
#include "ui/toolkit/localization/localization.h"

#include <algorithm>
#include <utility>

#include "core/log/vlog.h"
#include "engine/application/preferences.h"
#include "engine/content/resources.h"
#include "engine/content/text_asset.h"
#include "engine/reset.h"
#include "ui/toolkit/input/ui_camera.h"
#include "ui/toolkit/ui_root.h"

namespace client {
namespace {

using engine::Preferences;
using Record = ByteReader::Record;

constexpr std::string_view kPreference = "Language";

std::vector<std::string> mLanguages;
Localization::Table mDictionary;
Localization::Pairs mOldDictionary, mReplacement;
std::string mLanguage;
// Column of mLanguage in the rows; -1 while it isn't known, and resolve_column then looks it up.
int mLanguageIndex = -1;
// True while LoadCSV runs onLocalize: a table loaded by a listener is then merged, and calls
// onLocalize no second time.
bool mMerging = false;

const engine::Reset reset{mLanguages, mDictionary,    mOldDictionary, mReplacement,
                          mLanguage,  mLanguageIndex, mMerging};
const engine::Reset reset_fields{Localization::loadFunction, Localization::onLocalize,
                                 Localization::localizationHasBeenSet};

std::string stored_language() { return Preferences::text(kPreference, "English"); }

int column_of(std::string_view language) {
    const auto found = std::find(mLanguages.begin(), mLanguages.end(), language);
    return found == mLanguages.end() ? -1 : int(found - mLanguages.begin());
}

std::optional<std::vector<std::uint8_t>> read_file(std::string_view name) {
    if (const auto load = Localization::loadFunction) return load(name);
    const auto* const asset = engine::Resources::load<engine::TextAsset>(name);
    return asset ? std::optional(asset->bytes()) : std::nullopt;
}

void announce_language() {
    Preferences::set_text(kPreference, mLanguage);
    Localization::onLocalize();
    UIRoot::Broadcast("OnLocalize");
}

bool LoadDictionary(const std::string& language) {
    if (!Localization::localizationHasBeenSet) {
        // Raised before the load, so the table is tried once and a Get from within onLocalize
        // doesn't load again. Without a table, the file of pairs comes next.
        Localization::localizationHasBeenSet = true;
        const auto table = read_file("Localization");
        if (table && Localization::LoadCSV(*table)) return true;
    }
    const std::string name = language.empty() ? mLanguage : language;
    const auto pairs = name.empty() ? std::nullopt : read_file(name);
    if (pairs) Localization::Set(name, *pairs);
    return pairs.has_value();
}

void load_once() {
    if (!Localization::localizationHasBeenSet) LoadDictionary(stored_language());
}

bool SelectLanguage(const std::string& language) {
    mLanguageIndex = mDictionary.empty() ? -1 : column_of(language);
    if (mLanguageIndex < 0) return false;
    // The pairs belong to the language before, and would otherwise answer for keys the table
    // lacks.
    mOldDictionary.clear();
    mLanguage = language;
    announce_language();
    return true;
}

void not_found(std::string_view language) { VLog::Log("Language not found: {0}", language); }

void LoadAndSelect(std::string language) {
    // Set before loading, because replace_table chooses its column by mLanguage; the old name is
    // kept for the way back.
    const std::string before = std::exchange(mLanguage, language);
    if (!language.empty()) {
        if (mDictionary.empty() && !LoadDictionary(language)) return;
        if (SelectLanguage(language)) return;
    }
    // Pairs are in use: a file of pairs has announced its language in Set, and SelectLanguage
    // fails there for want of a table.
    if (!mOldDictionary.empty()) return;
    if (!language.empty() && !mLanguages.empty()) {
        // With the columns English and Deutsch, and Deutsch before, asking for an unknown language
        // stays with Deutsch; if the name before is no column either, English is taken.
        mLanguage = column_of(before) < 0 ? mLanguages.front() : before;
        return not_found(language);
    }
    mDictionary.clear();
    if (language.empty()) Preferences::remove(kPreference);
}

void resolve_column() {
    if (mLanguageIndex >= 0) return;
    // Asking may load the texts, so the column is looked up after it. mLanguages must have an
    // entry here, which Get checks.
    const std::string asked = Localization::language();
    mLanguageIndex = column_of(asked);
    if (mLanguageIndex >= 0) return;
    mLanguageIndex = 0;
    mLanguage = mLanguages.front();
    not_found(asked);
}

enum class Missing { kStays, kTakesFirstColumn };

const std::string* find_text(std::string_view key, Missing missing) {
    if (const auto pair = mReplacement.find(key); pair != mReplacement.end()) return &pair->second;
    if (const auto row = mDictionary.find(key); row != mDictionary.end()) {
        const std::vector<std::string>& texts = row->second;
        // An index of -1 becomes a huge number here and fails the size check, as does a column
        // that a short row lacks.
        const auto column = std::size_t(mLanguageIndex);
        const std::string* text = column < texts.size() ? &texts[column] : nullptr;
        // For the second language, a row of Hello and an empty text gives Hello.
        if (missing == Missing::kTakesFirstColumn && (!text || text->empty()) && !texts.empty()) {
            text = &texts.front();
        }
        if (text) return text;
    }
    const auto pair = mOldDictionary.find(key);
    return pair == mOldDictionary.end() ? nullptr : &pair->second;
}

std::string_view scheme_suffix() {
    switch (UICamera::currentScheme()) {
        case UICamera::ControlScheme::Touch:
            return " Mobile";
        case UICamera::ControlScheme::Controller:
            return " Controller";
        default:
            return "";
    }
}

// The next record that has a key and a text.
std::optional<Record> read_row(ByteReader& reader) {
    std::optional<Record> row = reader.ReadCSV();
    while (row && (row->size() < 2 || row->front().empty())) row = reader.ReadCSV();
    return row;
}

void replace_table(const Record& languages, ByteReader& reader) {
    mDictionary.clear();
    mLanguages = languages;
    // At the first table the stored preference decides, or else the first column.
    if (!std::exchange(Localization::localizationHasBeenSet, true)) {
        mLanguage = Preferences::text(kPreference, languages.front());
    }
    mLanguageIndex = column_of(mLanguage);
    while (const auto row = read_row(reader)) {
        // The key takes the first field. With two languages, a row of four fields keeps two texts
        // and drops the last, such as a comment.
        const auto count = std::ptrdiff_t(std::min(row->size() - 1, languages.size()));
        const Record texts(row->begin() + 1, row->begin() + 1 + count);
        if (!mDictionary.insert_or_assign(row->front(), texts).second) {
            VLog::Log("Localization key '{0}' is already present", row->front());
        }
    }
}

std::size_t known_or_new_column(const std::string& language) {
    if (const int known = column_of(language); known >= 0) return std::size_t(known);
    mLanguages.push_back(language);
    for (auto& [key, texts] : mDictionary) {
        texts.resize(mLanguages.size());
        // Rows already there show the first language's text in the new column until a merged row
        // brings its own.
        texts.back() = texts.front();
    }
    return mLanguages.size() - 1;
}

void merge_table(const Record& languages, ByteReader& reader) {
    std::vector<std::size_t> columns;
    // All columns are settled before the rows, so each row is widened to the final count. A file
    // with Deutsch and Italiano, merged into English and Deutsch, gives the columns 1 and 2; the
    // English texts stay.
    for (const std::string& language : languages) columns.push_back(known_or_new_column(language));
    while (const auto row = read_row(reader)) {
        std::vector<std::string>& texts = mDictionary[row->front()];
        texts.resize(mLanguages.size());
        for (std::size_t i = 0; i < std::min(row->size() - 1, columns.size()); ++i) {
            texts[columns[i]] = (*row)[i + 1];
        }
    }
}

}  // namespace

std::optional<std::string> Localization::Get(std::string_view key) {
    load_once();
    if (mLanguages.empty()) {
        VLog::Log("No localization data present");
        return {};
    }
    resolve_column();
    if (const std::string_view suffix = scheme_suffix(); !suffix.empty()) {
        // A text under the longer key is given even if it is empty; only a missing one leads on to
        // the plain key.
        if (const auto* text = find_text(std::string(key) += suffix, Missing::kStays)) return *text;
    }
    const std::string* const text = find_text(key, Missing::kTakesFirstColumn);
    return text ? *text : std::string(key);
}

std::optional<std::string> Localization::formatted(std::string_view key,
                                                   std::initializer_list<FormatArg> args) {
    const std::optional<std::string> text = Get(key);
    try {
        if (text) return format_args(*text, {args.begin(), args.size()});
    } catch (const FormatError& error) {
        VLog::LogError("the text of '{0}' can't be formatted: {1}", key, error.what());
    }
    return text;
}

bool Localization::Exists(std::string_view key) {
    if (!localizationHasBeenSet) LoadAndSelect(stored_language());
    const auto has = [](std::string_view name) {
        return mDictionary.contains(name) || mOldDictionary.contains(name);
    };
    return has(key) || has(std::string(key) + " Mobile");
}

std::string Localization::language() {
    if (mLanguage.empty()) LoadAndSelect(stored_language());
    return mLanguage;
}

void Localization::set_language(std::string name) {
    if (name != mLanguage) LoadAndSelect(std::move(name));
}

std::vector<std::string> Localization::knownLanguages() {
    load_once();
    return mLanguages;
}

const Localization::Table& Localization::dictionary() {
    load_once();
    return mDictionary;
}

void Localization::set_dictionary(Table table) { mDictionary = std::move(table); }

bool Localization::LoadCSV(Bytes bytes, bool merge) {
    ByteReader reader(bytes);
    std::optional<Record> header = reader.ReadCSV();
    if (!header || header->size() < 2) return false;
    // Without the heading of the keys, a language's place matches that of its text in the rows.
    header->erase(header->begin());
    // No language is chosen yet: lowering the flag makes replace_table read the preference, and
    // rules out a merge.
    if (mLanguage.empty()) localizationHasBeenSet = false;

    if (localizationHasBeenSet && (merge || mMerging) && !mLanguages.empty()) {
        merge_table(*header, reader);
    } else {
        replace_table(*header, reader);
    }
    if (!std::exchange(mMerging, true)) {
        onLocalize();
        mMerging = false;
    }
    return true;
}

bool Localization::LoadCSV(const engine::TextAsset& asset, bool merge) {
    return LoadCSV(asset.bytes(), merge);
}

void Localization::Load(const engine::TextAsset& asset) { Set(asset.name(), asset.bytes()); }

void Localization::Set(std::string language, Bytes bytes) {
    Set(std::move(language), ByteReader(bytes).ReadDictionary());
}

void Localization::Set(std::string language, Pairs pairs) {
    mLanguage = std::move(language);
    mLanguages = {mLanguage};
    // resolve_column finds the only language as column 0 at the next Get.
    mLanguageIndex = -1;
    mOldDictionary = std::move(pairs);
    localizationHasBeenSet = true;
    announce_language();
}

void Localization::Set(std::string key, std::string_view value) {
    mOldDictionary[std::move(key)] = value;
}

void Localization::ReplaceKey(std::string key, std::string value) {
    if (value.empty()) {
        mReplacement.erase(key);
    } else {
        mReplacement[std::move(key)] = std::move(value);
    }
}

void Localization::ClearReplacements() { mReplacement.clear(); }

}  // namespace client
