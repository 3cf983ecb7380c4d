/*
 * Describes the same ten light shaft fields for two types, the plain parameters and the component,
 * through one shared template, so that both keep the same names.
 */
#include "render/stack/light_shaft_param.h"

#include "engine/object/describe.h"

namespace client {
namespace {

// Works for the component too, because it inherits the fields from LightShaftParam. A field added
// there needs a line here to be described for either type.
template <typename T>
void describe_fields(engine::Describe<T>& c) {
    c.template stored<&T::resolution>("resolution")
        .template stored<&T::screenBlendMode>("screenBlendMode")
        .template stored<&T::useDepthTexture>("useDepthTexture")
        .template stored<&T::lightShaftsColorSun>("lightShaftsColorSun")
        .template stored<&T::lightShaftsColorMoon>("lightShaftsColorMoon")
        .template stored<&T::thresholdColorSun>("thresholdColorSun")
        .template stored<&T::thresholdColorMoon>("thresholdColorMoon")
        .template stored<&T::blurRadius>("blurRadius")
        .template stored<&T::intensity>("intensity")
        .template stored<&T::maxRadius>("maxRadius");
}

}  // namespace

void LightShaftParam::describe(engine::Describe<LightShaftParam>& c) { describe_fields(c); }

void MyLightShaftsSettings::describe(engine::Describe<MyLightShaftsSettings>& c) {
    // The base has to be named here, as the plain struct has none.
    describe_fields(c.base<Component>());
}

}  // namespace client
