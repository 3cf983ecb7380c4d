/*
 * Turns a '#'-separated list of bone pairs into points and hangs effects on their bones, depending
 * on how each point's level compares with the current one. SetArg discards the old points and
 * builds new ones; LightenByLevel then raises the level and touches only the points whose state
 * changes. A line arrives in two stages: it is attached first, and its renderer is noted when the
 * callback reports success. From then on late_update stretches it between the two bones in each
 * frame.
 */
#include "effects/model/gen_gu_light_fx.h"

#include <algorithm>
#include <array>

#include "core/log/vlog.h"
#include "effects/attached_fx.h"
#include "engine/graphics/particles/line_renderer.h"
#include "engine/object/describe.h"
#include "engine/scene/scene_object.h"
#include "model/model_data.h"

namespace client {

// Null once the record's use number differs from the one noted by attach. The shared pointer keeps
// the record in memory, but says nothing about whom it serves by now.
AttachedFX* GenGuLightFx::HeldFx::get() const {
    return record && record->use() == use ? record.get() : nullptr;
}

void GenGuLightFx::SetArg(ModelData* model, Arguments a) {
    if (!model) return VLog::LogWarning("InitGenGuSystem : The modelData should not be null");
    const bool named = a.m_unactiveFxName && a.m_activeFxName && a.m_prepareFxname &&
                       a.m_lightFxname && a.m_lineFx;
    // A refused call returns before anything is changed, so an earlier setup stays as it was.
    if (!named || a.m_currentLevel == -1 || a.m_maxLevel == 0) {
        return VLog::LogWarning(
            "InitGenGuSystem : some param is null or invalid， please check it");
    }
    // Must come before modelData is replaced: the old effects are removed through the model that
    // they were attached to.
    remove_points();
    modelData = model;
    args_ = std::move(a);
    build_points();
    if (points_.empty())
        VLog::LogWarning("InitGenGuSystem : The BoneNameList is empty, Init error");
}

void GenGuLightFx::build_points() {
    const std::string list = args_.m_BoneNameListStr.value_or("");
    if (list.empty())
        return VLog::LogWarning("The BoneNameList string should not be null or empty");
    int level = 0;
    // The last entry has no '#' after it, so the search result is cut to the list's size and the
    // next start lies beyond it. For "a@b#c@d" the entries are 0 to 3 and 4 to 7, and from = 8
    // ends the loop.
    for (std::size_t from = 0, to; from <= list.size() && modelData; from = to + 1) {
        to = std::min(list.find('#', from), list.size());
        const std::string_view entry = std::string_view(list).substr(from, to - from);
        ++level;
        if (std::ranges::count(entry, '@') != 1) continue;

        GenguPoint point;
        point.level = level;
        point.boneName = entry.substr(0, entry.find('@'));
        point.transform = modelData->GetBoneByName(point.boneName);
        point.parentTrans = modelData->GetBoneByName(entry.substr(entry.find('@') + 1));
        // With a current level of 2 and four entries, levels 1 and 2 are lit, 3 is prepared and 4
        // is unactive.
        const bool lit = level <= args_.m_currentLevel, next = level - 1 == args_.m_currentLevel;
        if (lit && level > 1) attach_line(point);
        using enum GenguPointState;
        // The delay grows by a tenth per level, so the effects appear one after another: level 1
        // at 0.1, level 3 at 0.3.
        set_state(point, lit ? active : next ? prepare : unactive, float(level) * 0.1f);
        points_.push_back(std::move(point));
    }
}

void GenGuLightFx::LightenByLevel(int level) {
    if (level < args_.m_currentLevel) {
        return VLog::LogWarning(
            "[KeyPath] GenguLightFx the Lighten level can't less than current level");
    }
    // Stores the new level and compares the old one with it; a repeated level changes nothing.
    if (level == std::exchange(args_.m_currentLevel, level)) return;
    const bool more_to_come = level < args_.m_maxLevel && level < int(points_.size());
    for (GenguPoint& point : points_) {
        // Points that are lit already are passed over. A jump from level 1 to 3 lights 2 and 3 in
        // the same call.
        if (point.level <= level && point.state != GenguPointState::active) {
            // The flare plays once and its handle isn't kept, so remove_points doesn't end it.
            attach(point, *args_.m_lightFxname, true, 0);
            set_state(point, GenguPointState::active);
            attach_line(point);
        } else if (more_to_come && point.level == level + 1) {
            set_state(point, GenguPointState::prepare);
        }
    }
}

void GenGuLightFx::set_state(GenguPoint& point, GenguPointState state, float delay) {
    // The order must match GenguPointState, whose value is the index. The names can be
    // dereferenced because SetArg refuses arguments that lack one.
    const std::array names{&args_.m_unactiveFxName, &args_.m_prepareFxname, &args_.m_activeFxName};
    remove(point.fx);
    point.fx = attach(point, **names[std::size_t(state)], false, delay);
    point.state = state;
}

void GenGuLightFx::attach_line(GenguPoint& point) {
    point.line = attach(point, *args_.m_lineFx, false, 0);
    if (AttachedFX* const line = point.line.get()) {
        // The callback carries the level and not the point's address, since build_points moves the
        // point into the vector after this. The reference to the component is checked because the
        // callback may outlive it.
        line->mSuccCallBack = [self = engine::Ref(this), level = point.level](AttachedFX& fx) {
            if (self) self->take_line(level, fx);
        };
    }
}

void GenGuLightFx::take_line(int level, const AttachedFX& fx) {
    engine::LineRenderer* const line = fx.GetSceneObject()->component<engine::LineRenderer>();
    if (!line) return VLog::LogWarning("InitLineFx ：Can't find LineRender");
    line->set_world_space(true);
    line->set_widths(args_.m_lineWidth, args_.m_lineWidth);
    // Without length until it follows its bones: its points may lie anywhere.
    line->set_positions(std::array{line->transform().position(), line->transform().position()});
    // The points may have been rebuilt since the line was asked for, so the level may no longer be
    // found.
    const auto point = std::ranges::find(points_, level, &GenguPoint::level);
    if (level > 1 && point != points_.end()) point->lineRender = line;
}

void GenGuLightFx::late_update() {
    for (const GenguPoint& point : points_) {
        // The line's handle is checked as well as its renderer: a renderer may still exist when
        // this use of the effect is over.
        if (!point.lineRender || !point.line.get() || !point.transform || !point.parentTrans)
            continue;
        point.lineRender->set_position(0, point.parentTrans->position());
        point.lineRender->set_position(1, point.transform->position());
    }
}

GenGuLightFx::HeldFx GenGuLightFx::attach(const GenguPoint& point, const std::string& name,
                                          bool once, float delay) const {
    using Type = AttachedFX::TAttachedFxType;
    AttachFxBuildInfo info;
    info.Reset();
    info.StickMode->Set(FxStickMode::TStickMode::UserBone, point.boneName, engine::Vector3(0));
    info.PSName = name;
    info.FxType = once ? Type::PlayOnceFx : Type::StaticFx;
    info.PlayDelay = delay;
    info.ForceCreate = true;
    const std::shared_ptr<AttachedFX> fx = modelData ? modelData->AttachFx(&info) : nullptr;
    // The use number is noted together with the record, which is what lets HeldFx::get notice
    // later that the use has ended.
    return {fx, fx ? fx->use() : 0};
}

void GenGuLightFx::remove(HeldFx& held) const {
    // The handle is emptied in any case, also when the model is gone or the use has ended and
    // there is nothing to remove.
    const HeldFx old = std::exchange(held, {});
    if (modelData && old.get()) modelData->RemoveStaticFx(old.get());
}

void GenGuLightFx::remove_points() {
    for (GenguPoint& point : std::exchange(points_, {})) {
        remove(point.fx);
        remove(point.line);
    }
}

void GenGuLightFx::dismantle() {
    remove_points();
    Component::dismantle();
}

void GenGuLightFx::describe(engine::Describe<GenGuLightFx>& c) { c.base<Component>(); }

}  // namespace client
