/*
 * Reads two named members and writes one to the other, converting the value to the kind that the
 * receiving member holds. `UpdateTarget` does the copying, from `start` and from whichever step
 * `condition` names. Both references must be readable, or nothing is copied. What the last copy
 * left and what was last refused are kept, to tell which side changed and to avoid repeating a
 * failure.
 */
#include "ui/toolkit/controls/display/property_binding.h"

#include <cstdlib>

#include "core/log/vlog.h"
#include "core/text/format.h"
#include "engine/lua/named_member.h"
#include "engine/object/describe.h"

namespace client {
namespace {

using engine::Value, engine::Vector2, engine::Vector3;

// A missing value equals nothing, not even another missing one.
bool same(const std::optional<Value>& a, const std::optional<Value>& b) {
    return a && b && engine::same_value(*a, *b);
}

// A text counts only if `strtod` uses it up: "12" gives 12, but "12px" and an empty text give
// none.
std::optional<double> as_number(const Value& value) {
    if (const auto flag = value.get<bool>()) return *flag;
    const auto text = value.get<std::string>();
    if (!text) return value.get<double>();
    char* end = nullptr;
    const double number = std::strtod(text->c_str(), &end);
    return text->empty() || *end ? std::nullopt : std::optional(number);
}

// The value as one of the same kind as `like`.
std::optional<Value> convert(const Value& value, const Value& like) {
    // An empty `like`, as from a member that can't be read, gives no kind to aim for.
    if (like.empty() || engine::kind_of(value) == engine::kind_of(like)) return value;
    if (like.get<std::string>()) {
        if (const auto flag = value.get<bool>()) return format("{0}", *flag);
        if (const auto number = value.get<double>()) {
            // A float 0.1 widened to double is 0.10000000149011612, so fractions are printed as
            // floats.
            const bool whole = *number == std::floor(*number);  // the others were floats
            return whole ? format("{0}", *number) : format("{0}", value.get<float>().value());
        }
    } else if (like.get<double>() || like.get<bool>()) {
        if (const auto number = as_number(value))
            return like.get<bool>() ? Value(*number != 0) : Value(*number);
    } else if (like.get<Vector2>()) {
        if (const auto vector = value.get<Vector3>()) return Vector2(*vector);
    } else if (like.get<Vector3>()) {
        if (const auto vector = value.get<Vector2>()) return Vector3(*vector, 0);
    } else if (like.get<engine::AnyRef>()) {
        return value;  // the member knows which classes it takes
    }
    return std::nullopt;
}

}  // namespace

std::optional<Value> PropertyReference::Get() const {
    return mTarget ? engine::read_member(*mTarget, mName) : std::nullopt;
}

bool PropertyReference::Set(const Value& value) const {
    const Value present = Get().value_or(Value());
    const std::optional<Value> converted = convert(value, present);
    // A value that is already there succeeds without calling the setter. A missing target fails
    // here, without a log.
    if (same(converted, present) || !mTarget) return bool(mTarget);
    if (converted && engine::write_member(*mTarget, mName, *converted)) return true;
    VLog::Log("Unable to convert {0} to {1}", engine::kind_of(value), engine::kind_of(present));
    return false;
}

void PropertyReference::describe(engine::Describe<PropertyReference>& c) {
    c.stored<&PropertyReference::mTarget>("mTarget").stored<&PropertyReference::mName>("mName");
}

void PropertyBinding::start() {
    UpdateTarget();
    if (condition == UpdateCondition::OnStart) set_enabled(false);
}

void PropertyBinding::copy_on(UpdateCondition step) {
    if (step == condition) UpdateTarget();
}

void PropertyBinding::UpdateTarget() {
    const std::optional<Value> at_source = source.Get(), at_target = target.Get();
    if (!at_source || !at_target) return;
    const bool both_ways = direction == Direction::BiDirectional;
    if (both_ways && same(at_source, last_source_) && same(at_target, last_target_)) return;
    // Both ways, an unchanged source means the target must have changed. Before the first copy
    // `last_source_` is empty, so the source wins.
    const bool back =
        both_ways ? same(at_source, last_source_) : direction == Direction::TargetUpdatesSource;
    const std::optional<Value>& value = back ? at_target : at_source;
    // Without this the same failing value would be tried and logged again in the next step.
    if (same(value, refused_)) return;
    refused_ = (back ? source : target).Set(*value) ? std::nullopt : value;
    if (!both_ways) return;
    // Read again because a setter may adjust what it gets. If the target limits 1.5 to 1,
    // remembering 1.5 would make it look changed next time and send 1 back to the source.
    last_source_ = source.Get();
    last_target_ = target.Get();
}

void PropertyBinding::describe(engine::Describe<PropertyBinding>& c) {
    c.base<Component>()
        .stored<&PropertyBinding::source>("source")
        .stored<&PropertyBinding::target>("target")
        .stored<&PropertyBinding::direction>("direction")
        .stored<&PropertyBinding::condition>("update")
        .stored<&PropertyBinding::editMode>("editMode")
        .handler<&PropertyBinding::UpdateTarget>("UpdateTarget");
}

}  // namespace client
