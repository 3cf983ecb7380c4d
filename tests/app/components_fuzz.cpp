// Any text as an object file, with components of every class of the client. A copy of the object
// plays in the scene, seen by a camera. The fuzzer makes such files itself, and changes their
// fields.

#include <algorithm>
#include <cstdint>
#include <nlohmann/json.hpp>
#include <random>

#include "app/desktop/phone/desktop_activity.h"
#include "app/whole_client.h"
#include "core/log/vlog.h"
#include "core/util/util.h"
#include "engine/application/application.h"
#include "engine/application/time.h"
#include "engine/content/object_tree.h"
#include "engine/graphics/cameras/camera.h"
#include "engine/graphics/commands/recorder.h"
#include "engine/graphics/commands/screen_copy.h"
#include "engine/json_text.h"
#include "engine/object/class_info.h"
#include "engine/scene/frame.h"
#include "platform/core_host.h"

using namespace engine;

namespace {

// Stands for a reference out of the file. When read, any value but null counts as one, whatever
// the text.
constexpr const char* kAsset = "an asset";

// Whatever a field refers to outside the file is an asset of its class.
struct AnyAsset : References {
    void write(Json& out, const AnyRef&) const override { out = kAsset; }
    AnyRef read(const Json& in, const ClassInfo& wanted) const override {
        if (in.is_null()) return nullptr;
        // These are tried in order, and the first that fits the wanted class is taken. Any other
        // asset is made anew if its class can make one, and the rest stay null.
        for (Object* const made : std::initializer_list<Object*>{
                 screen_quad(), plain_copy(), plain_texture(PlainTexture::kWhite)}) {
            if (made->is(wanted)) return made;
        }
        return wanted.is(class_of<Asset>()) && wanted.make_object ? wanted.make_object() : nullptr;
    }
};

// An object outside the scene; null when the file is damaged.
SceneObject* read(std::span<const std::uint8_t> file) {
    SceneObject* object = nullptr;
    try {
        const Json roots = Json::array({parse_json<Json>(file)});
        ObjectTree tree(roots);
        // Kept before linking, because link can throw when the object already exists, and it would
        // then be left behind.
        object = tree.roots().front();
        tree.link(AnyAsset());
        return object;
    } catch (const ContentError&) {
    } catch (const Json::exception&) {
    }
    // Reached only after an exception. The object is still null if the text couldn't be parsed or
    // the tree not built.
    destroy_now(object);
    return nullptr;
}

// Both entry points call this for every input, so each call in it has to bear being repeated.
void start() {
    client::add_all_classes();
    constexpr const char* kNowhere = "/dev/null";  // nothing can be written below it
    Application::folders = {.persistent = kNowhere, .packaged = kNowhere, .temporary = kNowhere};
    client::HostActivity::install(std::make_unique<client::DesktopActivity>());
    client::connect_core_to_host();
    client::Util::Initpath();
    client::VLog::m_record_level = -1;
    Recorder::install();
}

const ClassInfo& any_component(std::minstd_rand& random) {
    // Built once, on first use, so start must have added the classes before. An earlier call would
    // keep a short list for good.
    static const std::vector<const ClassInfo*> classes = [] {
        std::vector<const ClassInfo*> all = Classes::all();
        std::erase_if(all, [](const ClassInfo* info) {
            // The first one starts the game, the other paints the largest textures.
            constexpr std::string_view kLeftOut[]{"MainStart", "MipmapVisualization"};
            return !info->is(class_of<Component>()) || !info->make_object ||
                   std::ranges::count(kLeftOut, info->name()) > 0;
        });
        return all;
    }();
    return *classes[random() % classes.size()];
}

// Another value that the field takes too, mostly an extreme one.
Json changed(const Json& value, std::minstd_rand& random) {
    static const Json kNumbers{0.0, 0.5, -1.0, 300.0, 1e-30, 1e30, "inf", "-inf", "nan"};
    static const Json kWholeNumbers{0, 1, -1, 3, 40, 70'000, INT32_MAX, INT32_MIN, INT64_MAX};
    static const Json kTexts{"", "a", "\n[b]"};
    static const Json kItems{Json::object(), 1.5, 2, "a", {1, 2}, {1, 2, 3}, {1, 2, 3, 4}};
    const auto any_of = [&random](const Json& values) { return values[random() % values.size()]; };
    // Whole numbers come first because they also count as numbers, and a field for them should get
    // values of their own kind.
    if (value.is_number_integer()) return any_of(kWholeNumbers);
    // Texts such as "inf" stand for numbers, so they are caught here before the test for strings.
    if (value.is_number() || std::ranges::count(kNumbers, value)) return any_of(kNumbers);
    // A reference turns into null, which no later branch changes back.
    if (value.is_string()) return value == kAsset ? Json() : any_of(kTexts);
    if (value.is_boolean()) return !value.get<bool>();
    Json list = value;
    // Lists of numbers, such as a vector, keep their length; their numbers are changed one by one.
    // Other lists grow by a copy of one of their items, or by a ready-made one if empty. Null and
    // objects come back as they are.
    if (list.is_array() && (list.empty() || !list[0].is_number())) {
        list.push_back(any_of(list.empty() ? kItems : value));
    }
    return list;
}

void collect(Json& value, std::vector<Json*>& all) {
    // Lists a value before what it contains. The pointers hold only until a list or object among
    // them is changed.
    all.push_back(&value);
    if (!value.is_structured()) return;
    for (Json& inner : value) collect(inner, all);
}

}  // namespace

// libFuzzer expects the new input in the same buffer, no longer than most, and its size as the
// result. All choices come from the seed, so the same call repeats the same changes.
extern "C" std::size_t LLVMFuzzerCustomMutator(std::uint8_t* data, std::size_t size,
                                               std::size_t most, unsigned seed) {
    start();
    std::minstd_rand random(seed);
    SceneObject* object = read({data, size});
    // Text that can't be read isn't mended but replaced by a new object, so the result can be read
    // at least before its fields change.
    if (!object) object = make<SceneObject>();
    if (object->all_components().size() < 2 || random() % 8 == 0) {
        object->add_component(any_component(random));
    }
    const SceneObject* const root = object;
    Json content = write_objects({&root, 1}, AnyAsset()).front();  // with all fields
    destroy_now(object);
    for (std::size_t changes = 1 + random() % 8; changes > 0; --changes) {
        // Gathered anew for each change, as the one before may have moved or removed values.
        std::vector<Json*> all;
        collect(content, all);
        Json& value = *all[random() % all.size()];
        value = changed(value, random);
    }
    // Bytes that aren't valid UTF-8 are replaced, since dump would throw on them otherwise.
    const std::string text = content.dump(1, ' ', false, Json::error_handler_t::replace);
    // Nothing has been copied yet, so the old input stands unchanged with its old size.
    if (text.size() > most) return size;
    std::ranges::copy(text, data);
    return text.size();
}

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    start();
    // Static, so that the clock can read it without a capture. It isn't reset between inputs, and
    // time doesn't run backwards.
    static double seconds = 0;
    Time::set_clock([] { return seconds; });
    if (SceneObject* const object = read({data, size})) {
        SceneObject::create()->add_component<Camera>();
        copy(object);
        // A usual frame, one in which no time passes, a slow one, a very long one, and a usual one
        // again to use what the long one left behind.
        for (const double step : {0.02, 0.0, 0.3, 20.0, 0.02}) {
            seconds += step;
            Frame::run();
        }
        // Only the copy played. The object that was read stayed outside the scene and is removed
        // separately.
        destroy_now(object);
    }
    client::reset_client();
    return 0;
}
