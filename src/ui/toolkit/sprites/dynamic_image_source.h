// `DynamicImageSource`: what a `UITexture` knows of the dynamic atlas that serves it. The atlas
// itself belongs to the UI framework.
#pragma once

#include "engine/scene/component.h"
#include "ui/toolkit/ui_types.h"

namespace client {

class UITexture;

class DynamicImageSource : public engine::Component {
public:
    // The widget lets go of its image.
    virtual void ReduceUITextureRef(UITexture& uiTexture) = 0;
    // Gives it the shared material and shader, gray ones if it is gray.
    virtual void SetMaterialAndShader(UITexture& uiTexture) const = 0;

    static void describe(engine::Describe<DynamicImageSource>& c);
};

}  // namespace client
