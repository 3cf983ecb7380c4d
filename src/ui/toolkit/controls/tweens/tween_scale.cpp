#include "ui/toolkit/controls/tweens/tween_scale.h"

#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "ui/toolkit/controls/layout/ui_table.h"

namespace client {

Vector3 TweenScale::value() { return transform().local_scale(); }

void TweenScale::set_value(Vector3 value) {
    transform().set_local_scale(value);
    updateTable = updateTable && UITable::reposition_above(*this, mTable);
}

Vector3 TweenScale::blend(float factor) const { return glm::mix(from, to, factor); }

TweenScale* TweenScale::Begin(SceneObject* object, float duration, Vector3 target) {
    return begin<TweenScale>(object, duration, target);
}

void TweenScale::describe(engine::Describe<TweenScale>& c) {
    describe_value(c)
        .stored<&TweenScale::updateTable>("updateTable")
        .property<&TweenScale::updateTable>("updateTable")
        .function<&Begin>("Begin");
}

}  // namespace client
