/*
 * Registers this folder's classes and two kinds of JSON files: object trees that become a
 * `Prefab`, and records that name their own class. For both, `read` only parses, `make` creates
 * the asset from the parsed data, and `link` then fills in what needs references, from that same
 * data. `write` turns an asset back into bytes.
 */
#include "engine/content/classes.h"

#include <nlohmann/json.hpp>

#include "engine/content/asset_kind.h"
#include "engine/content/bundle.h"
#include "engine/content/bundle_manifest.h"
#include "engine/content/object_tree.h"
#include "engine/content/resources.h"
#include "engine/content/scene_loader.h"
#include "engine/content/text_asset.h"
#include "engine/json_text.h"
#include "engine/object/class_info.h"
#include "engine/object/content_faults.h"

namespace engine {
namespace {

std::vector<std::uint8_t> to_bytes(const Json& content) {
    const std::string text = content.dump(1);
    return {text.begin(), text.end()};
}

struct ObjectFile {
    using Type = Prefab;
    static constexpr std::string_view suffix = ".object.json";

    struct Data {
        Json objects;
        // Empty until `make` builds it. `link` uses it without a check, so it has to follow `make`
        // on the same data.
        std::optional<ObjectTree> tree;
    };
    static Data read(std::span<const std::uint8_t> file) {
        // The file holds a single object, but `ObjectTree` takes a list, hence the array of one.
        // `make` and `write` take its front again.
        return {Json::array({parse_json<Json>(file)}), {}};
    }
    static Prefab* make(Data& data) {
        return engine::make<Prefab>(data.tree.emplace(data.objects).roots().front());
    }
    static void link(Prefab&, Data& data, const References& refs) { data.tree->link(refs); }
    static std::vector<std::uint8_t> write(const Prefab& prefab, const References& refs) {
        const SceneObject* root = prefab.root();
        return to_bytes(write_objects({&root, 1}, refs).front());
    }
};

struct RecordFile {
    using Type = Asset;
    static constexpr std::string_view suffix = ".record.json";

    static Json read(std::span<const std::uint8_t> file) { return parse_json<Json>(file); }
    static Asset* make(Json& record) {
        const std::string name = record.at("class");
        const ClassInfo* type = Classes::find(name);
        // The class has to be known, be an asset and be one that can be made; the cast below
        // relies on the second.
        if (!type || !type->is(class_of<Asset>()) || !type->make_object) {
            throw ContentError("no record is of class \"" + name + '"' +
                               class_hint(name, class_of<Asset>()));
        }
        return static_cast<Asset*>(type->make_object());
    }
    static void link(Asset& asset, Json& record, const References& refs) {
        read_record(record, &asset, asset.class_info(), refs, {"class"});
    }
    static std::vector<std::uint8_t> write(const Asset& asset, const References& refs) {
        Json fields;
        write_record(fields, &asset, asset.class_info(), refs);
        Json record = {{"class", asset.class_info().name()}};
        // The fields are merged in after the class name, which `make` needs to read the record
        // back.
        record.update(fields);
        return to_bytes(record);
    }
};

}  // namespace

void add_content_classes() {
    Classes::add<Asset, TextAsset, BundleManifest, Bundle, Resources, SceneLoader>();
    AssetKinds::add<ObjectFile>();
    AssetKinds::add<RecordFile>();
}

}  // namespace engine
