// `CheckSupportVertTex2DLod`: whether vertex shaders read a texture at a chosen level of detail,
// and whether half floats keep values above 1. The test's shader answers with its colour: red for
// both, blue for the first alone.
#pragma once

#include "render/quality/capability_test.h"

namespace client {

class CheckSupportVertTex2DLod : public CapabilityTest {
public:
    static void BeginCheckTex2DLod();  // once only, also when that has failed

    // While nothing has been measured they warn, and say no.
    static bool GetSupportVertTex2DLodTest();
    static bool GetSupportRGBAHalfTest();

    static void describe(engine::Describe<CheckSupportVertTex2DLod>& c);

private:
    bool CreateTestPlane() override;
    void evaluate() override;
};

}  // namespace client
