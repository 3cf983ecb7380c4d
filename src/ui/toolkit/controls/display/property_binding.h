// `PropertyBinding`: keeps one component's property or stored field equal to another's.
//
//     {"class": "PropertyBinding", "source": {"mTarget": {"object": "bar"}, "mName": "value"}, ...}
//
// Flags, numbers and texts turn into each other, and so do vectors; what doesn't is logged, once
// for each value. Both ways, the side that has changed wins, and the source when both have.
// `engine/lua/named_member.h` says how members are reached.
#pragma once

#include <optional>
#include <string>

#include "engine/object/value.h"
#include "engine/scene/component.h"

namespace client {

class PropertyReference {
public:
    engine::Ref<engine::Component> mTarget;
    std::string mName;

    std::optional<engine::Value> Get() const;  // none while there is no such member
    bool Set(const engine::Value& value) const;

    static void describe(engine::Describe<PropertyReference>& c);
};

class PropertyBinding : public engine::Component {
public:
    enum class Direction { SourceUpdatesTarget, TargetUpdatesSource, BiDirectional };
    enum class UpdateCondition { OnStart, OnUpdate, OnLateUpdate, OnFixedUpdate };

    PropertyReference source, target;
    Direction direction = Direction::SourceUpdatesTarget;
    UpdateCondition condition = UpdateCondition::OnUpdate;  // "update" in content
    bool editMode = true;                                   // only stored

    void UpdateTarget();

    void start() override;
    void update() override { copy_on(UpdateCondition::OnUpdate); }
    void late_update() override { copy_on(UpdateCondition::OnLateUpdate); }
    void fixed_update() override { copy_on(UpdateCondition::OnFixedUpdate); }

    static void describe(engine::Describe<PropertyBinding>& c);

private:
    void copy_on(UpdateCondition step);

    std::optional<engine::Value> last_source_, last_target_;  // as the last copy left them
    std::optional<engine::Value> refused_;
};

}  // namespace client
