/*
 * Expands each ".shader" text with its includes into one flat text, and makes another text for
 * each twin that its lines ask for. A `Source` reads line by line and descends into includes
 * through a stack of open files, which serves both the messages and the check for circles. Twins
 * are worked out after the reading, since an included text can add groups too. The names and files
 * are listed as they are made, and the list goes into the shader record at the very end.
 */
#include "tools/bundle_writer/shader_sources.h"

#include <algorithm>
#include <iomanip>
#include <nlohmann/json.hpp>
#include <sstream>
#include <stdexcept>

#include "engine/json_text.h"
#include "engine/nearest_name.h"

namespace tools {
namespace {

using Texts = std::map<std::string, std::string>;

// Within a group the name is still a pattern with {}; what `twins` returns has finished names.
struct Twin {
    std::string name;
    std::string defines;  // as lines of a shader
};

// A quoted part counts as one word without its quotes. Reading ends at the first word that starts
// with #, even a quoted one, so a line that is only a comment gives no words.
std::vector<std::string> words_of(const std::string& line) {
    std::istringstream stream(line);
    std::vector<std::string> words;
    for (std::string word; stream >> std::quoted(word) && !word.starts_with('#');) {
        words.push_back(word);
    }
    return words;
}

// One shader's text with all that it includes.
class Source {
public:
    Source(const std::string& file, const Texts& texts) : texts_(texts) { append(file); }

    const std::string& name() const { return name_; }
    const std::string& text() const { return text_; }

    // Starts from the shader itself and lets each group add its patterns to all that is there so
    // far. Groups of one and two patterns make 1, then 2, then 6 entries; without the shader
    // itself, five twins remain.
    std::vector<Twin> twins() const {
        std::vector<Twin> all{{name_, ""}};
        for (const auto& [group, patterns] : groups_) {
            // The loop runs over a copy because `all` grows inside it, and so that twins of one
            // group don't combine with each other.
            for (const Twin& base : std::vector(all)) {
                for (Twin twin : patterns) {
                    twin.name.replace(twin.name.find("{}"), 2, base.name);
                    all.push_back({twin.name, base.defines + twin.defines});
                }
            }
        }
        return {all.begin() + 1, all.end()};
    }

private:
    struct Place {
        std::string file;
        int line = 0;
    };
    using Group = std::pair<std::string, std::vector<Twin>>;

    // Needs an open file, as the innermost one gives the place.
    [[noreturn]] void fail(const std::string& why) const {
        const Place& place = open_.back();
        throw std::runtime_error(place.file + ", line " + std::to_string(place.line) + ": " + why);
    }

    void mark_next_line() {
        const Place& place = open_.back();
        text_ += "#line " + std::to_string(place.line + 1) + " \"" + place.file + "\"\n";
    }

    void append(const std::string& file) {
        open_.push_back({file});
        mark_next_line();
        std::istringstream lines(texts_.at(file));
        for (std::string line; std::getline(lines, line);) {
            ++open_.back().line;
            const std::vector<std::string> words = words_of(line);
            const std::string first = words.empty() ? "" : words[0];
            if (first == "include") {
                include(words);
            } else if (first == "twin") {
                add_twin(words);
                // An empty line takes the place of the twin's, so that the lines after it keep
                // their numbers.
                text_ += "\n";
            } else {
                if (first == "shader" && words.size() > 1) name_ = words[1];
                text_ += line + "\n";
            }
        }
        open_.pop_back();
    }

    void include(const std::vector<std::string>& words) {
        if (words.size() != 2) fail("\"include\" needs one name");
        const std::string& file = words[1];
        if (!texts_.contains(file)) {
            engine::NearestName meant(file);
            for (const auto& [known, text] : texts_) meant.consider(known);
            fail("there is no \"" + file + '"' + meant.hint());
        }
        // Only files still being read are on the stack, so one text may be included twice in a
        // row, but not from within itself.
        if (std::ranges::count(open_, file, &Place::file)) fail("\"" + file + "\" includes itself");
        append(file);
        mark_next_line();
    }

    void add_twin(const std::vector<std::string>& words) {
        if (words.size() < 3 || words[2].find("{}") == std::string::npos) {
            fail("\"twin\" needs a group, and a name with {} in it");
        }
        Twin twin{words[2], ""};
        for (std::size_t i = 3; i < words.size(); ++i) {
            std::string define = words[i];
            // "PANELS=1" becomes "define PANELS 1", while "GRAY" alone becomes "define GRAY".
            std::ranges::replace(define, '=', ' ');
            twin.defines += "define " + define + "\n";
        }
        // A new group goes to the end, so groups keep the order in which they first appear, which
        // decides how names nest.
        auto group = std::ranges::find(groups_, words[1], &Group::first);
        if (group == groups_.end()) group = groups_.insert(group, {words[1], {}});
        group->second.push_back(std::move(twin));
    }

    // Only referred to, so the texts must outlive this object.
    const Texts& texts_;
    std::vector<Place> open_;
    std::string name_, text_;
    std::vector<Group> groups_;
};

struct ShaderList {
    std::vector<std::string> names, files;

    void write_into(std::string& record) const try {
        auto json = engine::parse_json<nlohmann::ordered_json>(record);
        // Names that the author wrote are left alone.
        if (!json.is_object() || json.contains("shaderNames")) return;
        json["shaderNames"] = names;
        json["shaderPaths"] = files;
        record = json.dump(4);
    } catch (const nlohmann::json::parse_error&) {
        // It stays as it is: whoever loads it says what is wrong.
    }
};

}  // namespace

BundleFiles resolve_shaders(const BundleFiles& files, const Texts& shared) {
    Texts texts = shared;
    // The folder's own texts replace shared ones of the same name.
    for (const auto& [file, content] : files) {
        if (file.ends_with(".shader") || file.ends_with(".inc")) texts[file] = content;
    }

    BundleFiles resolved;
    ShaderList list;
    const auto add = [&](const std::string& name, const std::string& file, std::string text) {
        list.names.push_back(name);
        list.files.push_back(file);
        resolved.emplace_back(file, std::move(text));
    };
    const auto add_shaders = [&](const std::string& file) {
        const Source source(file, texts);
        add(source.name(), file, source.text());
        for (const auto& [name, defines] : source.twins()) {
            // The name that is given last holds.
            add(name, name + ".shader", defines + source.text() + "shader \"" + name + "\"\n");
        }
    };
    // Each file stops at its first fault, but the others are still tried, so one run reports a
    // fault for every broken shader.
    std::string faults;
    for (const auto& [file, content] : files) {
        try {
            if (file.ends_with(".shader")) {
                add_shaders(file);
            } else if (!file.ends_with(".inc")) {
                resolved.emplace_back(file, content);
            }
        } catch (const std::runtime_error& error) {
            faults += (faults.empty() ? "" : "\n") + std::string(error.what());
        }
    }
    if (!faults.empty()) throw std::runtime_error(faults);
    // Waits until all shaders are listed, because the record may come before them in the folder.
    for (auto& [file, content] : resolved) {
        if (file == "ShaderEXConfig.record.json") list.write_into(content);
    }
    return resolved;
}

}  // namespace tools
