/*
 * Binds each value of the spring-bone template to the name it is stored under, for the engine to
 * match object and stored data by.
 */
#include "model/springbone/spring_bone_template_asset.h"

#include "engine/object/describe.h"

namespace client {

void SpringBoneTemplateAsset::describe(engine::Describe<SpringBoneTemplateAsset>& c) {
    using S = SpringBoneTemplateAsset;
    // The strings are the stored format, apart from the members' names: `HasChange` goes under
    // `_hasChange`. Whoever renames a member keeps its string.
    c.base<Asset>()
        .stored<&S::Stiffness>("_Stiffness")
        .stored<&S::StiffnessCurve>("_StiffnessCurve")
        .stored<&S::Damping>("_Damping")
        .stored<&S::DampingCurve>("_DampingCurve")
        .stored<&S::Elasticity>("_Elasticity")
        .stored<&S::ElasticityCurve>("_ElasticityCurve")
        .stored<&S::Inert>("_Inert")
        .stored<&S::InertCurve>("_InertCurve")
        .stored<&S::Radius>("_Radius")
        .stored<&S::RadiusCurve>("_RadiusCurve")
        .stored<&S::Force>("_Force")
        .stored<&S::Gravity>("_Gravity")
        .stored<&S::EndLength>("_EndLength")
        .stored<&S::EndOffset>("_EndOffset")
        .stored<&S::HasChange>("_hasChange");
}

}  // namespace client
