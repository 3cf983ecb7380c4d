/*
 * Opens bundles, makes their assets on demand and builds their scenes. Files may be read on a
 * worker, but assets are made on the main thread in two passes: `take` makes the object, then
 * `Links::run` gives it its references, which may take more assets into the same list. Each load
 * therefore has a `Links` of its own and runs it before it hands anything out. Loads over several
 * frames repeat small steps through `over_frames`. The constructor and `dismantle` keep the two
 * maps of open bundles in step.
 */
#include "engine/content/bundle.h"

#include <algorithm>
#include <map>
#include <nlohmann/json.hpp>

#include "engine/application/log.h"
#include "engine/content/background.h"
#include "engine/content/gap_found.h"
#include "engine/content/loading.h"
#include "engine/content/object_tree.h"
#include "engine/content/unused_assets.h"
#include "engine/graphics/lights/light.h"
#include "engine/object/content_faults.h"
#include "engine/object/describe.h"
#include "engine/reset.h"
#include "engine/scene/frame.h"
#include "engine/scene/scene.h"

namespace engine {
namespace {

std::map<std::uint32_t, Bundle*> open_bundles;                     // by id: as they were opened
std::map<std::string, std::vector<Bundle*>, std::less<>> by_name;  // likewise

// A missing member counts as empty. One that isn't a string throws, which ends as a damage report
// for the asset or scene being linked.
std::string text(const Json& in, const char* member) {
    const auto found = in.find(member);
    return found == in.end() ? std::string() : found->get<std::string>();
}

void report(const std::filesystem::path& file, const std::string& reason) {
    log_error("can't open bundle \"" + file.string() + "\": " + reason);
}

void report_damage(const std::string& bundle, const std::string& place,
                   const std::exception& error) {
    const std::string text = "bundle \"" + bundle + "\", " + place + ": " + error.what();
    log_error(text);
    gap_found(bundle, text);
}

std::vector<int> unfinished;  // listeners to the frame

// Goes on with the work as each frame begins, until it says that it is done.
template <typename Work>
void over_frames(Work work) {
    // The number is known only once `add` has returned, so the callback gets at it through shared
    // memory.
    const auto listener = std::make_shared<int>();
    *listener = Frame::events.add([work = std::move(work), listener] {
        if (!work()) return;
        // Struck from the list as well, so that a reset doesn't remove the same listener again.
        std::erase(unfinished, *listener);
        Frame::events.remove(*listener);
    });
    unfinished.push_back(*listener);
}

const Reset reset{[] {
    // Work over frames stops first, then the bundles close, the latest one first. The loop ends
    // because a closing bundle erases itself from the map in `dismantle`.
    for (const int listener : std::exchange(unfinished, {})) Frame::events.remove(listener);
    while (!open_bundles.empty()) open_bundles.rbegin()->second->unload(false);
}};

}  // namespace

// The assets that one call makes: first as objects, so that they can refer to each other in
// circles, then each with its references, which may make more.
class Bundle::Links {
public:
    void add(Bundle& bundle, BundleFile::Entry& entry, std::shared_ptr<void> data) {
        waiting_.push_back({bundle, entry, std::move(data)});
    }

    void run() {
        // `link` can call `add` on this same list. So the size is read anew each round, and the
        // item is copied, since a growing vector moves its items.
        for (std::size_t i = 0; i < waiting_.size(); ++i) {
            const Waiting link = waiting_[i];
            Asset* asset = link.entry.asset.get();
            // The asset may have been destroyed since it was added.
            if (!asset) continue;
            try {
                link.entry.kind->link(*asset, link.data.get(),
                                      From(link.bundle, *this, link.entry.file));
            } catch (const std::exception& error) {
                report(link.bundle, link.entry, error);
                // Its references are incomplete, so nobody may keep it. The entry is marked as
                // damaged by now, and `take` won't make it again.
                destroy_now(asset);
            }
        }
    }

    static void report(const Bundle& bundle, BundleFile::Entry& entry,
                       const std::exception& error) {
        entry.damaged = true;
        report_damage(bundle.name(), entry.file, error);
    }

    // Finds assets for one file of a bundle.
    class From : public References, public ContentFaults {
    public:
        From(Bundle& bundle, Links& links, std::string_view file)
            : bundle_(bundle), links_(links), file_(file) {}

        void write(Json&, const AnyRef&) const override {}

        // Assets found here join the `links_` that is running. If A refers to B and B to A,
        // linking A makes B and queues it; linking B later finds A already in its entry, and the
        // circle closes.
        AnyRef read(const Json& in, const ClassInfo& wanted) const override {
            if (in.is_null()) return nullptr;
            const std::string name = text(in, "asset");
            const std::string owner = text(in, "bundle");
            // Without an owner the name is looked up in the referring bundle itself, otherwise in
            // the latest opened bundle of that name.
            Bundle* bundle = owner.empty() ? &bundle_ : Bundle::find(owner);
            // A component is one of an object's.
            const bool component = wanted.is(class_of<Component>());
            // Bundles are searched for whole objects, so a wanted component is looked up by its
            // scene object, and `meant_by` then picks what the reference means.
            const ClassInfo& type = component ? class_of<SceneObject>() : wanted;
            Object* found = bundle ? bundle->find(name, &type, links_) : nullptr;
            found = meant_by(found, in, wanted);
            if (found) return found;
            const std::string gap = "refers to \"" + name + "\" of \"" +
                                    (owner.empty() ? bundle_.name() : owner) +
                                    "\", which isn't there";
            fault(LogKind::kWarning, gap);
            // Only a gap in an open bundle is passed on; when the bundle itself isn't open, the
            // warning is all.
            if (bundle) gap_found(bundle_.name(), place() + gap);
            return nullptr;
        }

        void fault(LogKind kind, const std::string& what) const override {
            log(kind, place() + what);
        }

    private:
        std::string place() const {
            return "bundle \"" + bundle_.name() + "\", " + std::string(file_) + ": ";
        }

        Bundle& bundle_;
        Links& links_;
        std::string_view file_;
    };

private:
    struct Waiting {
        Bundle& bundle;
        BundleFile::Entry& entry;
        std::shared_ptr<void> data;
    };
    std::vector<Waiting> waiting_;
};

Bundle::Bundle(BundleFile file) : file_(std::move(file)) {
    set_name(file_.name);
    open_bundles[id()] = this;
    by_name[file_.name].push_back(this);
}

void Bundle::dismantle() {
    open_bundles.erase(id());
    // Goes by the file's name, the key that the constructor used, rather than by `name()`.
    const auto named = by_name.find(file_.name);
    std::erase(named->second, this);
    // No empty list may stay in the map, because `find` takes the `back()` of any list it meets.
    if (named->second.empty()) by_name.erase(named);
}

Bundle* Bundle::open(const std::filesystem::path& file, const std::string& name) {
    try {
        return make<Bundle>(read_bundle(file, name));
    } catch (const std::exception& error) {
        report(file, error.what());
        return nullptr;
    }
}

Bundle* Bundle::open(std::span<const std::uint8_t> bytes, const std::string& name) {
    try {
        return make<Bundle>(read_bundle(bytes, name));
    } catch (const std::exception& error) {
        report(name, error.what());
        return nullptr;
    }
}

template <typename Source>
std::shared_ptr<BundleOpening> BundleOpening::begin(Source source, std::string name,
                                                    std::string place) {
    auto opening = std::make_shared<BundleOpening>();
    // The worker only reads. The bundle is an engine object, so it is made in the returned
    // outcome, on the main thread.
    run_in_background([opening, source = std::move(source), name = std::move(name),
                       place = std::move(place)]() -> Outcome {
        try {
            BundleFile file = read_bundle(source, name);
            // Reads the assets' data here too, which leaves less to do on the main thread when
            // they are taken.
            for (BundleFile::Entry& entry : file.entries) entry.read_ahead();
            return [opening, file = std::move(file)]() mutable {
                opening->bundle_ = make<Bundle>(std::move(file));
                opening->complete();
            };
        } catch (const std::exception& error) {
            // The text is copied because the exception ends with this block. A failed opening is
            // completed as well, with no bundle set, so whoever waits for it isn't left waiting.
            return [opening, place, reason = std::string(error.what())] {
                report(place, reason);
                opening->complete();
            };
        }
    });
    return opening;
}

std::shared_ptr<BundleOpening> Bundle::open_async(std::filesystem::path file, std::string name) {
    // Taken before the path is moved away in the next statement.
    std::string place = file.string();
    return BundleOpening::begin(std::move(file), std::move(name), std::move(place));
}

std::shared_ptr<BundleOpening> Bundle::open_async(std::vector<std::uint8_t> bytes,
                                                  std::string name) {
    return BundleOpening::begin(std::move(bytes), name, name);
}

Bundle* Bundle::find(std::string_view name) {
    const auto found = by_name.find(name);
    // Of several open bundles with one name, the latest opened wins.
    return found == by_name.end() ? nullptr : found->second.back();
}

void Bundle::each_taken(const RefVisitor& visitor) {
    for (const auto& [id, bundle] : open_bundles) {
        for (BundleFile::Entry& entry : bundle->file_.entries) {
            if (entry.asset) visitor(entry.asset, class_of<Asset>());
        }
    }
}

Object* Bundle::take(BundleFile::Entry& entry, Links& links) {
    if (entry.asset) {
        // An asset can outlast what it stands for. `taken` is then null, and the entry is made
        // once more below.
        if (Object* taken = entry.asset->taken()) return taken;
    }
    if (entry.damaged) return nullptr;
    try {
        // Data read ahead serves one making only; if the asset has to be made again, the file is
        // read again.
        std::shared_ptr<void> data = std::exchange(entry.data, nullptr);
        if (!data) data = entry.read();
        Asset* asset = entry.kind->make(data.get());
        if (asset->name().empty()) asset->set_name(entry.name);
        // Stored before any links run, so that a file that refers back to this one gets this asset
        // and not a second one.
        entry.asset = asset;
        if (entry.kind->link) links.add(*this, entry, std::move(data));
        return asset->taken();
    } catch (const std::exception& error) {
        Links::report(*this, entry, error);
        return nullptr;
    }
}

Object* Bundle::find(std::string_view name, const ClassInfo* type, Links& links) {
    // Several entries can answer to one name, so the search goes on until one gives an object of
    // the wanted class.
    for (auto* entry = file_.find(name); entry; entry = file_.find(name, entry)) {
        const ClassInfo& kind = entry->kind->type();
        // Skips, without making anything, an entry whose class is neither a base of the wanted one
        // nor derived from it. A base may still turn out to be the right class, so the made object
        // is checked again below.
        if (type && !type->is(kind) && !kind.is(*type)) continue;
        Object* object = take(*entry, links);
        if (object && (!type || object->is(*type))) return object;
    }
    return nullptr;
}

Object* Bundle::load(std::string_view name) {
    Links links;
    // Held as a reference, not a pointer: if linking fails, `run` destroys the asset, and the
    // result must then be null.
    const AnyRef object = find(name, nullptr, links);
    links.run();
    return object.object();
}

Object* Bundle::load(std::string_view name, const ClassInfo& type) {
    Links links;
    const AnyRef object = find(name, &type, links);
    links.run();
    return object.object();
}

Object* Bundle::main_asset() {
    if (file_.entries.empty()) return nullptr;
    Links links;
    const AnyRef object = take(file_.entries[file_.main], links);
    links.run();
    return object.object();
}

std::vector<Object*> Bundle::load_all() {
    Links links;
    for (BundleFile::Entry& entry : file_.entries) take(entry, links);
    links.run();
    std::vector<Object*> assets;
    // Gathered only after the links have run, so assets that failed and were destroyed are left
    // out.
    for (const BundleFile::Entry& entry : file_.entries) {
        if (entry.asset) assets.push_back(entry.asset->taken());
    }
    return assets;
}

std::shared_ptr<BundleLoading> Bundle::load_all_async() {
    auto loading = std::make_shared<BundleLoading>();
    loading->bundle_ = this;
    // The worker gets copies of the entries, with their index to find them again, so the main
    // thread can go on taking assets from the bundle meanwhile.
    std::vector<std::pair<std::size_t, BundleFile::Entry>> unread;
    for (std::size_t i = 0; i < file_.entries.size(); ++i) {
        const BundleFile::Entry& entry = file_.entries[i];
        if (entry.asset || entry.data) continue;
        unread.push_back({i, {"", "", entry.kind, entry.bytes, entry.packed}});
    }
    run_in_background([loading, unread = std::move(unread)]() mutable -> Outcome {
        for (auto& [index, entry] : unread) entry.read_ahead();
        return [loading, unread = std::move(unread)] {
            // The bundle may have been closed while the worker was reading. Its data is then
            // dropped, and `make_some` completes the loading at once.
            if (Bundle* bundle = loading->bundle_.get()) {
                for (const auto& [index, read] : unread) {
                    BundleFile::Entry& entry = bundle->file_.entries[index];
                    entry.bytes = read.bytes;
                    if (!entry.asset) entry.data = read.data;  // somebody may have been faster
                }
            }
            // Starts in this very frame, and listens to later ones only if something is left to
            // do.
            if (!loading->make_some()) over_frames([loading] { return loading->make_some(); });
        };
    });
    return loading;
}

bool BundleLoading::make_some() {
    // Asked anew before each asset, as the bundle may be closed between frames, which ends the
    // loading with what it has so far.
    const auto more = [this] { return bundle_ && made_ < bundle_->file_.entries.size(); };
    const auto make_one = [&] {
        // Each asset is linked before the next is made, so none is left half done between frames.
        // Those it refers to are made along with it, and their own turn then just finds them.
        Bundle::Links links;
        assets_.emplace_back(bundle_->take(bundle_->file_.entries[made_++], links));
        links.run();
        return more();
    };
    // `more` comes first because `make_one` needs an entry to take, which an empty or closed
    // bundle doesn't have.
    if (more() && !Loading::spend(make_one)) return false;
    complete();
    return true;
}

std::vector<Object*> BundleLoading::assets() const {
    std::vector<Object*> present;
    for (const AnyRef& asset : assets_) {
        if (asset) present.push_back(asset.object());
    }
    return present;
}

std::vector<std::string> Bundle::asset_names() const {
    std::vector<std::string> names;
    for (const BundleFile::Entry& entry : file_.entries) names.push_back(entry.file);
    return names;
}

std::vector<std::string> Bundle::scene_names() const {
    std::vector<std::string> names;
    for (const BundleFile::Scene& scene : file_.scenes) names.push_back(scene.name);
    return names;
}

void Bundle::unload(bool with_taken_assets) {
    if (with_taken_assets) {
        // The assets go first, as the list of them ends with the bundle.
        for (const BundleFile::Entry& entry : file_.entries) destroy_now(entry.asset.get());
    }
    // Must stay last: nothing of this object may be touched afterwards.
    destroy_now(this);
}

void Bundle::describe(Describe<Bundle>& c) {
    c.property<[](const Bundle& bundle) { return bundle.name(); }>("name")
        .property<[](Bundle& bundle) { return bundle.main_asset(); }>("mainAsset")
        .function<[](Bundle& bundle, std::string_view name) { return bundle.load(name); }>("Load",
                                                                                           "name")
        .function<[](Bundle& bundle, std::string_view name, const ClassInfo* type) {
            // Without a class the answer is null, not just any asset of that name.
            return type ? bundle.load(name, *type) : nullptr;
        }>("Load", "name, type")
        .function<&Bundle::load_all>("LoadAll")
        .function<&Bundle::asset_names>("GetAllAssetNames")
        .function<&Bundle::scene_names>("GetAllSceneNames")
        .function<&Bundle::unload>("Unload", "withTakenAssets");
}

// A scene on its way: it stands outside the current one until all of it is there.
class SceneMaking {
public:
    explicit SceneMaking(std::string name) : name_(std::move(name)) {}
    SceneMaking(const SceneMaking&) = delete;
    ~SceneMaking() { drop(); }

    // Does a little, and tells whether there is more to do.
    bool go_on() try {
        // The first call only finds the scene. Later ones make one object each, and once all are
        // made, link one each; references between objects therefore have their targets already.
        if (!content_) return find();
        // Can happen between two frames. The throw leads to `drop`, which destroys the objects
        // made so far.
        if (!bundle_) throw ContentError("the bundle was closed");
        if (tree_->make_one()) return true;
        Bundle::Links links;
        const bool more = tree_->link_one(Bundle::Links::From(*bundle_, links, name_));
        // Run in every step, so the assets this object refers to have their own references before
        // the next step.
        links.run();
        return more;
    } catch (const std::exception& error) {
        // Leaves `tree_` empty, which is how `enter` knows of the failure.
        drop();
        report_damage(bundle_name_, "scene " + name_, error);
        return false;
    }

    // False when it couldn't be made.
    bool enter() {
        if (!tree_) return false;
        // Taken out of `tree_`, or the destructor would destroy the roots that now belong to the
        // scene.
        const std::vector<SceneObject*> roots = std::exchange(tree_, std::nullopt)->roots();
        // The old scene goes only here, so a load that fails before this leaves it as it was.
        Scene::clear();
        Scene::name = name_;
        RenderSettings::ambient_sky_color = RenderSettings::kDarkSky;

        // All of them are there before the first one wakes.
        std::vector<Ref<SceneObject>> active;
        for (SceneObject* root : roots) {
            if (root->active_self()) active.emplace_back(root);
            // Switched off before entering, so that no object wakes while others are still
            // outside. Roots that were inactive in the content stay so.
            root->set_active(false);
            root->enter_scene();
        }
        for (const Ref<SceneObject>& root : active) {
            // One that wakes may destroy another that is still waiting for its turn.
            if (root) root->set_active(true);
        }
        unload_unused_assets_over_frames();  // what only the old scene used
        return true;
    }

private:
    bool find() {
        // Goes by id, so if several bundles have a scene of this name, the one opened first wins,
        // unlike in `Bundle::find`.
        for (const auto& [id, bundle] : open_bundles) {
            const auto& scenes = bundle->file_.scenes;
            const auto scene = std::ranges::find(scenes, name_, &BundleFile::Scene::name);
            if (scene == scenes.end()) continue;
            bundle_ = bundle;
            bundle_name_ = bundle->name();
            // Also the mark that the search is over: `go_on` calls `find` only while this is null.
            content_ = scene->content;
            tree_ = ObjectTree::unmade(content_->at("objects"));
            return true;
        }
        log_error("no open bundle has the scene \"" + name_ + "\"");
        return false;
    }

    void drop() {
        if (!tree_) return;
        for (SceneObject* root : tree_->roots()) destroy_now(root);
        tree_.reset();
    }

    std::string name_, bundle_name_;
    Ref<Bundle> bundle_;
    std::shared_ptr<const Json> content_;
    std::optional<ObjectTree> tree_;
};

bool load_scene(std::string_view name) {
    // Runs all steps within this call. If one fails, `go_on` has logged it, and `enter` returns
    // false.
    SceneMaking scene{std::string(name)};
    while (scene.go_on()) continue;
    return scene.enter();
}

std::shared_ptr<AsyncOperation> load_scene_async(std::string name, std::function<void(bool)> then) {
    struct Operation : AsyncOperation {
        using AsyncOperation::complete;
    };
    auto operation = std::make_shared<Operation>();
    auto scene = std::make_shared<SceneMaking>(std::move(name));
    // The callback keeps operation and scene alive between frames. Should it be removed early,
    // `SceneMaking`'s destructor destroys what was made so far.
    over_frames([operation, scene, then = std::move(then)] {
        if (!Loading::spend([&] { return scene->go_on(); })) return false;
        const bool loaded = scene->enter();
        // Completed before `then` is called, and on failure too; only the flag given to `then`
        // tells the difference.
        operation->complete();
        if (then) then(loaded);
        return true;
    });
    return operation;
}

}  // namespace engine
