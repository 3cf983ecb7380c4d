#include "ui/framework/richtext/mini_html_parser.h"

#include <optional>

namespace client {
namespace {

using Text = std::string_view;
using Attr = MiniHtmlParser::Attr;

bool is_name(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || c == '_'; }

struct Reader {
    Text text;
    std::size_t at;

    bool take(char c) { return at < text.size() && text[at] == c && ++at; }
    void skip_blanks() {
        while (take(' ') || take('\t')) {
        }
    }
    Text name() {
        const std::size_t first = at;
        while (at < text.size() && is_name(text[at])) ++at;
        return text.substr(first, at - first);
    }
    std::optional<Text> value() {
        if (!take('"') && !take('\'')) return std::nullopt;
        const std::size_t first = at;
        for (; at < text.size(); ++at) {
            if (text[at] == text[first - 1] && text[at - 1] != '\\') {
                return text.substr(first, at++ - first);
            }
        }
        return std::nullopt;
    }
};

struct OpeningTag {
    Text name;
    std::size_t end;
    bool has_body;
};

// At most three of these readings pass any one character: outside of quotes, and inside each kind.
// For a "<" ends the one that is outside, and quotes only make them change places.
std::optional<OpeningTag> opening_tag(Text text, std::size_t at, std::vector<Attr>* attrs) {
    Reader in{text, at};
    const Text name = in.take('<') ? in.name() : Text();
    if (name.empty()) return std::nullopt;
    for (;;) {
        in.skip_blanks();
        const bool has_body = !in.take('/');
        if (in.take('>')) return OpeningTag{name, in.at, has_body};
        const Text key = has_body ? in.name() : Text();
        in.skip_blanks();
        if (key.empty() || !in.take('=')) return std::nullopt;
        in.skip_blanks();
        const std::optional<Text> value = in.value();
        if (!value) return std::nullopt;
        if (attrs) attrs->push_back({key, *value});
    }
}

bool ends_body(Text text, std::size_t at) {
    return at > 0 && text[at - 1] != '\\' && text.substr(at).starts_with("</");
}

// Whether an element is whole depends only on what follows it. So one pass from the back answers
// that for all of them, where trying each from the front would double the work with every tag.
class Ends {
public:
    explicit Ends(Text text) : text_(text), closed_(text.size() + 1) {
        for (std::size_t at = text.size(); at-- > 0;) {
            if (text[at] != '<') {
                closed_[at] = closed_[at + 1];
            } else if (ends_body(text, at)) {
                Reader in{text, at + 2};
                in.name();
                in.skip_blanks();
                closed_[at] = in.take('>') ? in.at : 0;
            } else {
                const std::size_t end = of_element(at);
                closed_[at] = closed_[end != 0 ? end : at + 1];
            }
        }
    }

    // Behind the element that begins there; 0 when none does.
    std::size_t of_element(std::size_t at) const {
        const std::optional<OpeningTag> tag = opening_tag(text_, at, nullptr);
        return !tag ? 0 : tag->has_body ? closed_[tag->end] : tag->end;
    }
    // Behind the closing tag of a body that is read on from there; 0 when it has no sound one.
    std::size_t of_body(std::size_t at) const { return closed_[at]; }

private:
    Text text_;
    std::vector<std::size_t> closed_;
};

}  // namespace

const std::vector<MiniHtmlParser::Data>& MiniHtmlParser::Parse(Text text) {
    Clear();
    const Ends ends(text);
    int open = kNoAtom;
    std::size_t run = 0;
    const auto end_run = [&](std::size_t at) {
        if (at > run) m_data_list.push_back({text.substr(run, at - run), open});
    };
    for (std::size_t at = 0; (at = text.find('<', at)) != Text::npos;) {
        if (open != kNoAtom && ends_body(text, at)) {
            end_run(at);
            open = atoms_[std::size_t(open)].parent;
            run = at = ends.of_body(at);
        } else if (ends.of_element(at) != 0) {
            end_run(at);
            const auto first = std::uint32_t(attrs_.size());
            const OpeningTag tag = *opening_tag(text, at, &attrs_);
            const int atom = int(atoms_.size());
            atoms_.push_back({tag.name, open, first, std::uint32_t(attrs_.size()) - first});
            if (tag.has_body) {
                open = atom;
            } else {
                m_data_list.push_back({{}, atom});
            }
            run = at = tag.end;
        } else {
            ++at;
        }
    }
    end_run(text.size());
    return m_data_list;
}

}  // namespace client
