// `GenGuLightFx`: a constellation on a model's bones, lit point by point as its level rises.
//
//     hero:OpenGenGuSystem("Bip_Spine@Bip_Root#Bip_Head@Bip_Spine", "dim", "lit", "next", "flare",
//                          "thread", 0.05, 1, 2)
//     hero:LightenByLevel(2)
//
// An entry is a bone and its parent, and its place in the list is its level, also when others are
// malformed. Each point carries the effect of its state, and a lit one a line from its parent. All
// are attached effects of the model; those that it still has end with this component.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/scene/transform.h"
#include "model/model_ref.h"

namespace engine {
class LineRenderer;
}

namespace client {

class AttachedFX;

class GenGuLightFx final : public engine::Component {
public:
    struct Arguments {
        std::optional<std::string> m_BoneNameListStr;
        std::optional<std::string> m_unactiveFxName, m_activeFxName, m_prepareFxname;
        std::optional<std::string> m_lightFxname, m_lineFx;
        float m_lineWidth = 0.5f;
        int m_currentLevel = 0, m_maxLevel = 0;
    };
    void SetArg(ModelData* model, Arguments arguments);  // starts afresh
    void LightenByLevel(int level);                      // only upwards

    void late_update() override;

    static void describe(engine::Describe<GenGuLightFx>& c);

private:
    enum class GenguPointState { unactive, prepare, active };

    // One use of a record, which the model may give back at any time.
    struct HeldFx {
        std::shared_ptr<AttachedFX> record;
        std::uint32_t use = 0;
        AttachedFX* get() const;
    };
    struct GenguPoint {
        int level = 0;
        std::string boneName;
        engine::Ref<engine::Transform> transform, parentTrans;
        GenguPointState state = GenguPointState::unactive;
        HeldFx fx, line;
        engine::Ref<engine::LineRenderer> lineRender;
    };

    void dismantle() override;
    void build_points();
    void remove_points();
    void set_state(GenguPoint& point, GenguPointState state, float delay = 0);
    void attach_line(GenguPoint& point);
    void take_line(int level, const AttachedFX& fx);
    HeldFx attach(const GenguPoint& point, const std::string& name, bool once, float delay) const;
    void remove(HeldFx& held) const;

    ModelRef modelData;
    Arguments args_;
    std::vector<GenguPoint> points_;  // by rising level
};

}  // namespace client
