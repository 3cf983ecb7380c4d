// `Veilcast`: leads from one screen to the next. It shows the screen as it was at the end of this
// frame in front of everything, and takes that away as the script says.
//
//     local veil = Veilcast.Instance
//     veil:TransitionMaskFX("V/Transition/Mask", "model/auxTexture/commonTexture/mask.kessab", "")
//     -- from the next frame on: change what is behind it, and
//     veil:SetProgress(seconds / length)
//     veil:cleanup()
//
// How it goes is up to a delegate (`transitions.h`), which drives the picture's material.
#pragma once

#include <memory>
#include <optional>
#include <string>

#include "engine/application/event.h"
#include "engine/scene/component.h"

namespace engine {
class Camera;
class Material;
class Mesh;
class Texture;
}  // namespace engine

namespace client {

class Veilcast;

class VeilcastDelegate {
public:
    virtual ~VeilcastDelegate() = default;

    virtual void Init(Veilcast& host) = 0;
    // They stay the delegate's. Null: a quad over the screen, and a screenshot.
    virtual engine::Mesh* meshForDisplay() { return nullptr; }
    virtual engine::Texture* textureForDisplay() { return nullptr; }
    virtual void onScreenObscured(Veilcast& host, float progress) = 0;

    static void describe(engine::Describe<VeilcastDelegate>&) {}
};

class Veilcast : public engine::Component {
public:
    static inline engine::Event<> onScreenObscured;      // the picture is up
    static inline engine::Event<> onTransitionComplete;  // by `cleanup`
    static inline bool keepVeilcastInstance = true;      // hidden, between transitions

    engine::Ref<engine::Material> material;  // there whenever a delegate is called

    static Veilcast* GetInstance();  // found in the scene, or made

    void TransitionMaskFX(const std::string& shader, const std::string& mask_path,
                          const std::optional<std::string>& fx_path);
    void TransitionRippleFX(const std::string& shader, std::optional<float> speed,
                            std::optional<float> amplitude);
    // In place of one that runs, and from no progress on.
    void transitionWithDelegate(std::shared_ptr<VeilcastDelegate> delegate);
    void SetProgress(float progress);
    static void cleanup();

    void end() override;
    static void describe(engine::Describe<Veilcast>& c);

private:
    engine::Routine show_picture();
    void drop_transition();

    std::shared_ptr<VeilcastDelegate> delegate_;
    engine::Ref<engine::Camera> camera_;
    engine::Ref<engine::Mesh> quad_;
    engine::Ref<engine::Texture> screenshot_;
};

}  // namespace client
