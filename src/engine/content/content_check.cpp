/*
 * Checks a set of bundles by reading, making and linking what they hold, and collects what is
 * wrong as a list of faults. `Check::run` takes each bundle's entries and then its scenes. Linking
 * asks a `Check::From` for every reference; it connects nothing, but searches the bundles for a
 * target that fits and notes a fault when there is none. Such a search may read or make an entry
 * before its own turn, so entries keep that state between files.
 */
#include "engine/content/content_check.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "engine/content/object_tree.h"
#include "engine/graphics/shading/material.h"
#include "engine/graphics/shading/shader.h"
#include "engine/graphics/textures/texture.h"
#include "engine/nearest_name.h"
#include "engine/object/class_info.h"
#include "engine/object/content_faults.h"

namespace engine {
namespace {

using Bundles = std::map<std::string, BundleFile>;

std::string quoted_name(std::string_view name) { return '"' + std::string(name) + '"'; }

// What authors call it.
std::string word_for(const ClassInfo& type) {
    static const std::map<std::string_view, std::string_view> words{
        {"Texture", "picture"},   {"Texture2D", "picture"}, {"Mesh", "mesh"},
        {"Material", "material"}, {"Shader", "shader"},     {"SceneObject", "object"},
        {"AudioClip", "sound"},   {"Font", "font"}};
    const auto word = words.find(type.name());
    return word == words.end() ? type.name() : std::string(word->second);
}

class Check {
public:
    Check(Bundles bundles, const ContentVisitor& visit, const WhyClosed& why_closed)
        : bundles_(std::move(bundles)), visit_(visit), why_closed_(why_closed) {
        // The pointers stay good because a map doesn't move its elements. Several files may hold
        // bundles of the same name, so a name can lead to more than one.
        for (auto& bundle : bundles_) by_name_.emplace(bundle.second.name, &bundle);
    }

    // Works once, on a `Check` about to go, since it gives its list of faults away.
    std::vector<ContentFault> run() && {
        for (auto& [path, bundle] : bundles_) {
            for (BundleFile::Entry& entry : bundle.entries) read_entry(path, entry);
            for (const BundleFile::Scene& scene : bundle.scenes) read_scene(path, scene);
            Objects::end_frame();
        }
        // Assets that were made only to see whether they fit a reference may still be there. They
        // end after the last bundle, when no reference can ask for them any more.
        for (auto& [path, bundle] : bundles_) {
            for (const BundleFile::Entry& entry : bundle.entries) destroy_now(entry.asset.get());
        }
        Objects::end_frame();
        return std::move(faults_);
    }

private:
    class From;

    void note(const std::string& bundle, const std::string& file, const std::string& what) {
        faults_.push_back({bundle, file, what});
    }

    void show(const std::string& path, const std::string& file, Asset& asset);
    void read_entry(const std::string& path, BundleFile::Entry& entry);
    void read_scene(const std::string& path, const BundleFile::Scene& scene);

    // Another file needs this one before its own turn, which then tells what is wrong with it.
    template <typename Read>
    static void read_early(BundleFile::Entry& entry, const Read& read) {
        try {
            if (!entry.damaged) read();
        } catch (const std::exception&) {
            // Spares later references another try. `read_entry` doesn't look at this flag, so it
            // reads the file again on its turn and notes the error under the file's own name.
            entry.damaged = true;
        }
    }

    static void read_shader(BundleFile::Entry& entry) {
        // The data stays in the entry, since materials are compared with it later.
        if (!entry.data) entry.data = entry.read();
    }

    static void make(BundleFile::Entry& entry) {
        if (entry.asset) return;
        // Kept for `link`, which may come much later when another file's reference had the asset
        // made early.
        entry.data = entry.read();
        entry.asset = entry.kind->make(entry.data.get());
    }

    // Decides by type where it can, and makes the asset only when the kind is more general than
    // what is wanted. Where a `BundleManifest` is wanted, a record file is only known to be an
    // `Asset`, so it has to be made to tell. A component is sought through its `SceneObject`, and
    // `meant_by` then has the last word.
    bool fits(BundleFile::Entry& entry, const Json& in, const ClassInfo& wanted) {
        const bool component = wanted.is(class_of<Component>());
        const ClassInfo& type = component ? class_of<SceneObject>() : wanted;
        const ClassInfo& kind = entry.kind->type();
        if (!component && kind.is(type)) return true;
        if (!type.is(kind) && !kind.is(type)) return false;
        read_early(entry, [&] { make(entry); });
        Object* const object = entry.asset ? entry.asset->taken() : nullptr;
        // A damaged asset counts as fitting: its own file gets the fault, not each one that refers
        // to it.
        return !object || (object->is(type) && meant_by(object, in, wanted));
    }

    Bundles bundles_;
    const ContentVisitor& visit_;
    const WhyClosed& why_closed_;
    std::multimap<std::string, Bundles::value_type*> by_name_;
    std::vector<ContentFault> faults_;
};

// Finds what one file refers to.
class Check::From : public References, public ContentFaults {
public:
    From(Check& check, const std::string& path, const std::string& file)
        : check_(check), path_(path), file_(file) {}

    void write(Json&, const AnyRef&) const override {}

    // The log kind is dropped; whatever is reported while linking becomes a fault of this file.
    void fault(LogKind, const std::string& what) const override { check_.note(path_, file_, what); }
    bool bears_all() const override { return true; }

    // Gives null in every case, found or not: what matters is the search and the faults it notes.
    AnyRef read(const Json& in, const ClassInfo& wanted) const override {
        if (in.is_null()) return nullptr;
        const std::string word = word_for(wanted);
        if (!in.is_object() || !in.contains("asset") || !in["asset"].is_string()) {
            missing("expected a " + word + R"( as {"asset": "NAME"}, not )" + in.dump());
            return nullptr;
        }
        const std::string name = in["asset"], owner = in.value("bundle", "");
        // Without a bundle's name, only the file's own bundle is searched; with one, all bundles
        // that go by it.
        std::vector<Bundles::value_type*> asked{&*check_.bundles_.find(path_)};
        if (!owner.empty()) {
            const auto [first, last] = check_.by_name_.equal_range(owner);
            asked.clear();
            for (auto at = first; at != last; ++at) asked.push_back(at->second);
        }
        if (asked.empty()) {
            // Perhaps only the ending is missing.
            const auto longer = check_.by_name_.lower_bound(owner + ".");
            const bool same =
                longer != check_.by_name_.end() && longer->first.starts_with(owner + ".");
            NearestName meant(same ? longer->first : owner);
            for (const auto& [known, bundle] : check_.by_name_) meant.consider(known);
            missing("no bundle " + quoted_name(owner) + meant.hint());
            return nullptr;
        }
        std::string closed;
        for (auto* const owned : asked) {
            BundleFile* const bundle = &owned->second;
            // A bundle with neither entries nor scenes gives nothing to judge by, so the reference
            // passes.
            if (bundle->entries.empty() && bundle->scenes.empty()) return nullptr;
            // A material and a picture may share a name, so the search goes on past entries of the
            // wrong type.
            for (auto* entry = bundle->find(name); entry; entry = bundle->find(name, entry)) {
                if (!check_.fits(*entry, in, wanted)) continue;
                closed = why_closed(owned->first);
                // Leaves only this bundle; another of the same name may still be open to this
                // file, and a fit there returns without a fault.
                if (!closed.empty()) break;
                if (wanted.is(class_of<Shader>())) {
                    read_early(*entry, [&] { read_shader(*entry); });
                    // Null when the shader is damaged, and `check_values` then has nothing to
                    // compare.
                    shader_ = static_cast<const ShaderDescription*>(entry->data.get());
                }
                return nullptr;
            }
        }
        if (!closed.empty()) {
            const std::string what = quoted_name(name) + " of " + quoted_name(owner);
            check_.faults_.push_back({path_, file_, "can't get " + what + ": " + closed, true});
            return nullptr;
        }
        missing("no " + word + " " + quoted_name(name) +
                (owner.empty() ? "" : " in " + quoted_name(owner)) + hint(name, asked, in, wanted));
        return nullptr;
    }

    // What the material has that its shader never reads.
    void check_values(const Material& material) const {
        if (!shader_) return;
        // Gathered over all passes of all variants, as a keyword is of use if a single pass knows
        // it.
        std::vector<Keyword> keywords;
        for (const ShaderVariant& variant : shader_->variants) {
            for (const ShaderPass& pass : variant.passes) {
                keywords.insert(keywords.end(), pass.keywords.begin(), pass.keywords.end());
            }
        }
        for (const std::string& name : material.keywords().names()) {
            if (std::ranges::count(keywords, Keyword(name)) > 0) continue;
            NearestName meant(name);
            for (const Keyword known : keywords) meant.consider(known.name());
            missing("the shader " + quoted_name(shader_->name) + " has no keyword " +
                    quoted_name(name) + meant.hint());
        }
        for (const PropertyBlock::Entry& entry : material.values().entries()) {
            const std::string why = why_unread(*shader_, Property(entry.property).name());
            if (!why.empty()) missing(why);
        }
    }

private:
    void missing(const std::string& what) const { fault(LogKind::kWarning, what); }

    // Empty means open. A file's own bundle always is, and so are all others when no `why_closed`
    // was given.
    std::string why_closed(const std::string& other) const {
        return check_.why_closed_ && other != path_ ? check_.why_closed_(path_, other) : "";
    }

    // Called once nothing of that name fits. It tries three explanations in turn: a file of that
    // name but of the wrong type, a similar name among the entries that would fit, and another
    // bundle that has a fitting one.
    std::string hint(const std::string& name, const std::vector<Bundles::value_type*>& asked,
                     const Json& in, const ClassInfo& wanted) const {
        NearestName meant(name);
        for (auto* const bundle : asked) {
            // A material often has its picture's name.
            const BundleFile::Entry* other = nullptr;
            // Asked by its full file name first, as the plain name "hero" might lead to the
            // material instead of "hero.webp".
            if (wanted.is(class_of<Texture>())) other = bundle->second.find(name + ".webp");
            if (!other) other = bundle->second.find(name);
            if (other) {
                const bool webp = other->file.ends_with(".webp");
                return "; " + quoted_name(other->file) +
                       (webp ? " is WebP, and has to be PNG or JPEG here" : " is none");
            }
            for (BundleFile::Entry& entry : bundle->second.entries) {
                // Only entries that could stand here are suggested, which may mean making some of
                // them to find out.
                if (check_.fits(entry, in, wanted)) meant.consider(entry.name);
            }
        }
        if (!meant.name().empty()) return meant.hint();
        // Perhaps the bundle's name is what is missing.
        std::string closed_one;
        for (auto& [path, bundle] : check_.bundles_) {
            BundleFile::Entry* const entry = bundle.find(name);
            if (entry && check_.fits(*entry, in, wanted)) {
                const std::string has_one = "; " + quoted_name(bundle.name) + " has one";
                const std::string closed = why_closed(path);
                // A bundle that is open to this file is the best advice and ends the search;
                // otherwise the first closed one is named, with the reason.
                if (closed.empty()) return has_one;
                if (closed_one.empty()) closed_one = has_one + ", but " + closed;
            }
        }
        return closed_one;
    }

    Check& check_;
    const std::string& path_;
    const std::string& file_;
    // Set by `read` while the material is linked and used by `check_values` afterwards, so both
    // have to be called on the same `From`. The shader's entry owns the data.
    mutable const ShaderDescription* shader_ = nullptr;  // of a material
};

// The asset ends right after the visit, so a visitor can't hold on to its parts.
void Check::show(const std::string& path, const std::string& file, Asset& asset) {
    if (visit_) asset.each_part([&](Object& part) { visit_(path, file, part); });
    destroy_now(&asset);
}

// The handler covers the whole body, so a damaged file costs one fault and the check goes on with
// the next.
void Check::read_entry(const std::string& path, BundleFile::Entry& entry) try {
    if (entry.kind->type().is(class_of<Shader>())) return read_shader(entry);
    // A kind without `link` has no references to check, so reading is enough. An asset that was
    // already made has passed that.
    if (!entry.kind->link) {
        if (!entry.asset) entry.read();
        return;
    }
    make(entry);
    const From refs(*this, path, entry.file);
    // Takes the data out of the entry and frees it once linking is done; making the asset again
    // would read the file anew.
    entry.kind->link(*entry.asset, std::exchange(entry.data, nullptr).get(), refs);
    // Has to follow `link`, which is what finds the shader.
    if (const auto* const material = as<Material>(entry.asset.get())) refs.check_values(*material);
    show(path, entry.file, *entry.asset);
} catch (const std::exception& error) {
    note(path, entry.file, error.what());
}

void Check::read_scene(const std::string& path, const BundleFile::Scene& scene) {
    // The scene keeps only its short name, so the ending is put back for the report.
    const std::string file = scene.name + ".scene.json";
    try {
        if (!scene.content->contains("objects")) throw ContentError("no list \"objects\"");
        ObjectTree tree(scene.content->at("objects"));
        tree.link(From(*this, path, file));
        // Each root is wrapped in a prefab so that `show` can visit and end it like any other
        // asset.
        for (SceneObject* root : tree.roots()) show(path, file, *engine::make<Prefab>(root));
    } catch (const std::exception& error) {
        note(path, file, error.what());
    }
}

}  // namespace

// Empty when the shader knows the property: either it is in the list, or its name occurs in the
// source of some pass. That is a plain text search, so "_Main" also passes where the source has
// "_MainTex".
std::string why_unread(const ShaderDescription& shader, const std::string& property) {
    const auto is_it = [&](const ShaderProperty& known) { return known.property == property; };
    const auto names_it = [&](const ShaderPass& pass) {
        return (pass.vertex + pass.fragment).find(property) != std::string::npos;
    };
    if (std::ranges::any_of(shader.properties, is_it) ||
        std::ranges::any_of(shader.variants, [&](const ShaderVariant& variant) {
            return std::ranges::any_of(variant.passes, names_it);
        })) {
        return "";
    }
    NearestName meant(property);
    // Only listed properties are suggested, not names that merely occur in the source.
    for (const ShaderProperty& known : shader.properties) meant.consider(known.property.name());
    return "the shader " + quoted_name(shader.name) + " has no " + quoted_name(property) +
           meant.hint();
}

// Takes the bundles by value because checking changes them: entries give up their bytes and gain
// data and assets. Both callbacks are held by reference until `run` returns.
std::vector<ContentFault> check_content(std::map<std::string, BundleFile> bundles,
                                        const ContentVisitor& visit, const WhyClosed& why_closed) {
    return Check(std::move(bundles), visit, why_closed).run();
}

}  // namespace engine
