/*
 * Notes down what a command list leads to without drawing anything. `run` hands the list to a
 * `CommandRunner`, which calls back into `target`, `viewport`, `clear`, `draw` and `section`.
 * Those keep the current targets, viewport and open sections, and `add` stamps them on each new
 * record. With `keeps_` off the state is still followed but no record is made.
 */
#include "engine/graphics/commands/recorder.h"

#include <algorithm>

#include "engine/graphics/commands/run_commands.h"
#include "engine/graphics/graphics.h"

namespace engine {

Recorder& Recorder::install() {
    auto made = std::make_unique<Recorder>();
    // Taken before the move, after which `made` is empty; the device in use owns the recorder from
    // then on.
    Recorder& recorder = *made;
    Graphics::set_device(std::move(made));
    return recorder;
}

const ShaderValue* Recorder::Record::find(Property property) const {
    const auto found = values.find(property.number());
    return found == values.end() ? nullptr : &found->second;
}

std::vector<Recorder::Record> Recorder::draws() const {
    std::vector<Record> found;
    std::ranges::copy_if(records_, std::back_inserter(found),
                         [](const Record& record) { return record.kind == Record::kDraw; });
    return found;
}

void Recorder::run(const CommandList& list, DrawContext& context) {
    CommandRunner(list, context, Graphics::inverted_culling(), *this).run();
}

bool Recorder::read(RenderTexture&, int, int, int, int, std::span<Color32>) { return false; }

Recorder::Record& Recorder::add(Record::Kind kind) {
    // The reference holds until the next `add`, which may move the records.
    Record& record = records_.emplace_back();
    record.kind = kind;
    record.targets = targets_;
    record.viewport = viewport_;
    if (!sections_.empty()) record.section = sections_.back();
    return record;
}

void Recorder::section(const char* name) {
    if (name) return sections_.push_back(name);
    // An end without a beginning is ignored.
    if (!sections_.empty()) sections_.pop_back();
}

void Recorder::target(const TargetPair& targets) {
    const Texture* any = targets.color ? targets.color : targets.depth;
    // Ahead of the early return, because choosing the same target again also sets the viewport
    // back to its whole area.
    viewport_ = any ? Rect{0, 0, float(any->width()), float(any->height())} : Rect();
    if (targets == targets_) return;
    targets_ = targets;
    if (keeps_) add(Record::kTarget);
}

void Recorder::viewport(const Rect& area) {
    viewport_ = area;
    if (keeps_) add(Record::kViewport);
}

void Recorder::clear(const command::Clear& clear) {
    if (keeps_) add(Record::kClear).clear = clear;
}

void Recorder::draw(const DrawCall& call) {
    if (!keeps_) return;
    Record& record = add(Record::kDraw);
    record.mesh = call.mesh;
    record.sub_mesh = call.sub_mesh;
    record.material = call.values.material;
    record.shader = call.values.shader->name();
    record.pass = call.pass->name;
    for (std::size_t i = 0; i < call.pass->keywords.size(); ++i) {
        // Bit i stands for the pass's keyword i: a value of 5 gives the names at 0 and 2.
        if (call.keywords >> i & 1) record.keywords.push_back(call.pass->keywords[i].name());
    }
    record.state = call.state;
    // Copied, since the call only points at places that the next draw may overwrite.
    record.places.assign(call.places.first, call.places.first + call.places.count);
    record.source = call.values.source ? call.values.source->texture() : nullptr;
    record.source_depth = call.values.source_depth;
    // Asks for every known property, so the record also has global and initial values, and later
    // changes to them don't show in it.
    for (int number = 0; number < Property::count(); ++number) {
        if (const ShaderValue* value = call.values.find(number)) record.values[number] = *value;
    }
}

}  // namespace engine
