// `ParticleClipHelper`: clips the effects below its panel to that panel's rectangle.
//
// Their renderers get materials of their own, with the shader "NAMEClip 1" where there is one, and
// the rectangle as "_Area": for a point of the world that is inside, `xy * _Area.zw + _Area.xy` is
// between -1 and 1. Renderers that join later are found by the next update.
#pragma once

#include <set>
#include <string>

#include "core/content_age.h"
#include "engine/scene/component.h"
#include "ui/framework/panels/material_copies.h"

namespace engine {
class Renderer;
class Shader;
}  // namespace engine

namespace client {

class UIPanel;

class ParticleClipHelper : public engine::Component {
public:
    float m_clipInterval = 0.05f;  // seconds between updates; read when it starts

    void start() override;
    void update() override;
    void end() override { copies_.give_up(); }

    static void describe(engine::Describe<ParticleClipHelper>& c);

private:
    void Clip();
    void clip_below(const Transform& place, Vector4 area);
    void clip(engine::Renderer& renderer, Vector4 area);
    engine::Shader* find_twin(const std::string& shader);

    Ref<UIPanel> m_Panel;
    MaterialCopies copies_;
    std::set<std::string> without_twin_;  // each is looked up, and missed in the log, once
    ContentAge age_;
    float interval_ = 0;
    double due_ = 0;
};

}  // namespace client
