/*
 * Reads a distance-field font's table from JSON, checking the range of its numbers, and answers
 * kerning lookups from it. `read` fills the table and sets the material's JSON aside, `make` moves
 * the table into a new asset, and `link` resolves the material and hands it to that asset. Numbers
 * out of range and repeated glyphs end the reading with a `ContentError`.
 */
#include "engine/graphics/fonts/sdf_font_asset.h"

#include <nlohmann/json.hpp>

#include "engine/content/asset_kind.h"
#include "engine/graphics/shading/material.h"
#include "engine/json_text.h"
#include "engine/object/describe.h"

namespace engine {
namespace {

constexpr double kLargest = 65536;

float number(const Json& in, double least = -kLargest, double most = kLargest) {
    const double value = in.get<double>();
    // Written as a negation so that NaN, which fails both comparisons, is refused as well.
    if (!(value >= least && value <= most)) {
        throw ContentError("a distance-field font can't have the number " + in.dump());
    }
    return static_cast<float>(value);
}

// Passing through `float` loses no character, since 0x10ffff lies below 2^24, up to which it holds
// each whole number. A fraction is cut off: 65.5 gives 65.
char32_t character(const Json& in, char32_t most) { return char32_t(number(in, 0, most)); }

struct SdfFontKind {
    using Type = SdfFontAsset;
    static constexpr std::string_view suffix = ".sdf.json";

    struct Data {
        SdfFontAsset::Table table;
        Json material;
    };

    static Data read(std::span<const std::uint8_t> file) {
        const Json in = parse_json<Json>(file);
        SdfFontAsset::Table table{number(in.at("pointSize"), 1),
                                  number(in.at("scale"), 0),
                                  number(in.at("padding"), 0),
                                  number(in.at("atlasWidth"), 1),
                                  number(in.at("atlasHeight"), 1),
                                  {},
                                  {}};
        for (const Json& row : in.at("glyphs")) {
            const SdfFontAsset::Glyph glyph{
                number(row.at(1)),    number(row.at(2)),    number(row.at(3), 0),
                number(row.at(4), 0), number(row.at(5)),    number(row.at(6)),
                number(row.at(7)),    number(row.at(8), 0), int(number(row.at(9), 1, 4))};
            if (!table.glyphs.add(character(row.at(0), kLastCharacter), glyph)) {
                throw ContentError("character " + row.at(0).dump() + " has two glyphs");
            }
        }
        // Optional, unlike the glyphs. Both characters must fit 16 bits to share a key: 65 and 86
        // give 65 * 65536 + 86 = 4259926. A pair listed twice keeps the last value.
        for (const Json& row : in.value("kerning", Json::array())) {
            const std::uint32_t pair =
                SdfFontAsset::pair_of(character(row.at(0), 0xffff), character(row.at(1), 0xffff));
            table.kerning[pair] = number(row.at(2));
        }
        return {std::move(table), in.value("material", Json())};
    }

    static SdfFontAsset* make(Data& data) {
        return engine::make<SdfFontAsset>(std::move(data.table));
    }

    static void link(SdfFontAsset& asset, Data& data, const References& refs) {
        const AnyRef material = refs.read(data.material, class_of<Material>());
        asset.set_material(static_cast<Material*>(material.object()));
    }
};

}  // namespace

float SdfFontAsset::kerning(char32_t previous, char32_t character) const {
    // Larger characters can't have pairs, and their upper bits would spill out of their half of
    // the key.
    if (previous > 0xffff || character > 0xffff) return 0;
    const auto found = table_.kerning.find(pair_of(previous, character));
    return found == table_.kerning.end() ? 0 : found->second;
}

Material* SdfFontAsset::material() const { return material_.get(); }
void SdfFontAsset::set_material(Material* material) { material_ = material; }

void SdfFontAsset::each_ref(const RefVisitor& visitor) {
    Asset::each_ref(visitor);
    visitor(material_, class_of<Material>());
}

void SdfFontAsset::describe(Describe<SdfFontAsset>& c) { c.base<Asset>(); }

void SdfFontAsset::add_kind() { AssetKinds::add<SdfFontKind>(); }

}  // namespace engine
