/*
 * Tests the parser of rich text in two ways: by a table of tags and the segments expected from
 * them, and by comparison with a second, slow parser on random texts. `parsed` runs the real
 * parser and writes each segment with the elements around it as one string. `LiteralParser` builds
 * strings of the same form directly, by trying and taking back, so the two lists can be compared
 * as they are.
 */
#include <gtest/gtest.h>

#include <optional>
#include <random>

#include "ui/framework/richtext/mini_html_parser.h"

namespace client {
namespace {

using Segments = std::vector<std::string>;  // each as "outer(key=value;)/inner()/text"

Segments parsed(std::string_view text) {
    MiniHtmlParser parser;
    Segments segments;
    for (const auto& [data, innermost] : parser.Parse(text)) {
        std::string line(data);
        // Goes from the innermost element outwards by `parent` and puts each one in front, so the
        // outermost ends up first.
        for (int at = innermost; at != MiniHtmlParser::kNoAtom;) {
            const auto& atom = parser.atoms()[std::size_t(at)];
            std::string own = std::string(atom.atom_name) + "(";
            for (const auto& [key, value] : parser.attr_list(atom)) {
                own += std::string(key) + "=" + std::string(value) + ";";
            }
            line = own + ")/" + line;
            at = atom.parent;
        }
        segments.push_back(line);
    }
    return segments;
}

// The grammar word for word: tries every element from the front, and takes back what fails.
struct LiteralParser {
    std::string text;
    Segments segments{};

    // Moves `at` only if the word is there, so several alternatives can be tried in a row.
    bool take(std::size_t& at, std::string_view word) const {
        if (text.compare(at, word.size(), word) != 0) return false;
        at += word.size();
        return true;
    }
    std::string run_of(std::size_t& at, std::string_view set) const {
        const std::size_t first = at;
        at = std::min(text.find_first_not_of(set, at), text.size());
        return text.substr(first, at - first);
    }
    // These are the letters that occur in the random pieces; "1" is left out on purpose, as a
    // character that can't be in a name.
    std::string name(std::size_t& at) const { return run_of(at, "abkZ_"); }
    void blanks(std::size_t& at) const { run_of(at, " \t"); }
    // A backslash before the word makes it plain text. `at` must be above 0; it is, because a
    // marker is looked for only after an opening tag or a quote.
    bool marker(std::size_t at, std::string_view word) const {
        return text[at - 1] != '\\' && take(at, word);
    }

    // Reads up to the closing tag, which is left for the caller. With an empty stack there is
    // nothing to close, so "</" is ordinary text.
    void content(std::size_t& at, const std::string& stack) {
        std::size_t run = at;
        while (at < text.size() && (stack.empty() || !marker(at, "</"))) {
            // A failed element may have added segments from deep inside it. Cutting back to this
            // count drops them together with the text put out before it, and `run` is unchanged,
            // so the "<" joins that text.
            const std::size_t count = segments.size();
            if (at > run) segments.push_back(stack + text.substr(run, at - run));
            if (const auto end = element(at, stack)) {
                run = at = *end;
            } else {
                segments.resize(count);
                ++at;
            }
        }
        if (at > run) segments.push_back(stack + text.substr(run, at - run));
    }

    // `at` is a copy, so on failure the caller's position stands; on success the end is returned.
    std::optional<std::size_t> element(std::size_t at, const std::string& stack) {
        if (!take(at, "<")) return {};
        std::string own = name(at) + "(";
        if (own == "(") return {};
        for (;;) {
            blanks(at);
            // An element that closes itself gives a segment even without text, whereas "<b></b>"
            // gives none.
            if (take(at, "/>")) return segments.push_back(stack + own + ")/"), at;
            if (take(at, ">")) break;
            const std::string key = name(at);
            blanks(at);
            if (key.empty() || !take(at, "=")) return {};
            blanks(at);
            const std::string quote = text.substr(at, 1);
            if (!take(at, "'") && !take(at, "\"")) return {};
            own += key + "=";
            while (at < text.size() && !marker(at, quote)) own += text[at++];
            if (!take(at, quote)) return {};
            own += ";";
        }
        content(at, stack + own + ")/");
        if (!take(at, "</")) return {};
        // The name in a closing tag is read but not compared, so "</x>" and "</>" close anything.
        name(at);
        blanks(at);
        return take(at, ">") ? std::optional(at) : std::nullopt;
    }
};

TEST(RichParser, KnowsTheShapesOfTags) {
    // In "<b>one<i>two</i>" the b is never closed and turns into text, but the i inside it still
    // counts as an element. A backslash holds back a closing tag, not an opening one, and stays in
    // the text.
    const std::pair<std::string_view, Segments> cases[]{
        {"", {}},
        {"a<b>c<i>d</x>e</>f", {"a", "b()/c", "b()/i()/d", "b()/e", "f"}},
        {"<b></b>", {}},
        {"x<s k = 'a\"<'k=\"\\\"\"\t/><e/>", {"x", "s(k=a\"<;k=\\\";)/", "e()/"}},
        {"<b>a\\</b></b >\\<i>c</i>", {"b()/a\\</b>", "\\", "i()/c"}},
        {"< b>a</b><h1>b</h1><s / >", {"< b>a</b><h1>b</h1><s / >"}},
        {"<b>one<i>two</i>", {"<b>one", "i()/two"}},
        {"<b\n>a</b><s k='", {"<b\n>a</b><s k='"}},
    };
    for (const auto& [text, segments] : cases) EXPECT_EQ(parsed(text), segments) << text;
}

TEST(RichParser, AgreesWithALiteralOneOnRandomTexts) {
    const std::string_view pieces[]{
        "<a>", "<b>", "</a>", "</>", "<a k='", "<Z_ b=\"", "'>", "\"/>", "' ", "k='", "<", ">",
        "</",  "/",   "\\",   "'",   "\"",     "<b/>",     " ",  "\t",   "=",  "a",   "1", "</b >"};
    // The fixed seed gives the same texts in each run, so a failure can be repeated.
    std::mt19937 random(5);
    int with_elements = 0;
    for (int round = 0; round < 30000; ++round) {
        LiteralParser literal;
        for (auto count = random() % 14; count > 0; --count) {
            literal.text += pieces[random() % std::size(pieces)];
        }
        std::size_t at = 0;
        literal.content(at, "");
        ASSERT_EQ(parsed(literal.text), literal.segments) << literal.text;
        // Plain text gives at most one segment. The count makes sure that the comparison has seen
        // enough texts with real elements.
        with_elements += literal.segments.size() > 1;
    }
    EXPECT_GT(with_elements, 5000);
}

}  // namespace
}  // namespace client
