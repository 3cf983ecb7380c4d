// `MiniHtmlParser`: cuts markup into segments of text, each with the elements around it. It knows
// the shapes of tags, and no names.
//
//     for (const auto& segment : parser.Parse("a<b>b<img src='x'/></b>")) ...     // "a", "b", ""
//
//     <name key="value" key='value'> … </name>       the closing name may be any, or none
//     <name key="value"/>                            gives a segment without text
//
// Names are ASCII letters and "_". A backslash before "</", or before a value's closing quote,
// makes it text, and stays. Whatever is no whole element is text too; nothing is decoded or
// trimmed.
//
// Time and memory are linear in the text, whatever it is. All results look into that text, and hold
// until the next `Parse` or `Clear`.
#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

namespace client {

class MiniHtmlParser {
public:
    static constexpr int kNoAtom = -1;

    struct Attr {
        std::string_view key, value;
    };
    // An element. It comes after the one around it.
    struct Atom {
        std::string_view atom_name;
        int parent;
        std::uint32_t first_attr, attr_count;
    };
    struct Data {
        std::string_view data;
        int atom;  // the innermost element
    };

    const std::vector<Data>& Parse(std::string_view text);
    void Clear() { *this = {}; }

    const std::vector<Data>& segments() const { return m_data_list; }
    const std::vector<Atom>& atoms() const { return atoms_; }
    // In written order, repeated ones too.
    std::span<const Attr> attr_list(const Atom& atom) const {
        return std::span(attrs_).subspan(atom.first_attr, atom.attr_count);
    }

private:
    std::vector<Data> m_data_list;
    std::vector<Atom> atoms_;
    std::vector<Attr> attrs_;
};

}  // namespace client
