// `SceneModelLightK19`: a light for scene models, with a plane that shaders project them onto, and
// their saturation and contrast. It publishes as it wakes and with `ApplyUniform`, also by message.
#pragma once

#include <optional>

#include "engine/math.h"
#include "engine/scene/component.h"

namespace client {

class SceneModelLightK19 : public engine::Component {
public:
    struct ProjectionPlane {
        ProjectionPlane() : position(0), rotation(engine::kNoRotation) {}

        engine::Vector3 position;
        engine::Quaternion rotation;

        engine::Vector3 normal() const { return rotation * engine::kUp; }
        static void describe(engine::Describe<ProjectionPlane>& c);
    };

    std::optional<ProjectionPlane> projectionPlane;  // without one: level, where the object stands
    engine::Quaternion projRotation = engine::kNoRotation;
    engine::Color projCol{0, 0, 0, 1}, lightCol{1, 1, 1, 1};
    float lightIntensity = 1, sceneModelSaturation = 1, sceneModelContrast = 1;

    engine::Vector3 projDir() const { return projRotation * -engine::kUp; }
    engine::Vector3 lightDir() const;  // the way that its light takes

    void ApplyUniform();

    void awake() override { ApplyUniform(); }
    static void describe(engine::Describe<SceneModelLightK19>& c);
};

}  // namespace client
