// `CheckSupportStencil`: whether the stencil buffer really works. Two planes that each add some red
// lie over each other, and the stencil has to hold one of them back.
#pragma once

#include "render/quality/capability_test.h"

namespace client {

class CheckSupportStencil : public CapabilityTest {
public:
    // Once only, also when that has failed. The driver calls it before the scripts start.
    static void BeginCheckStencil();
    // True unless both planes were seen to draw. It warns while nothing has been measured.
    static bool GetSupportStencilTest();

    static void describe(engine::Describe<CheckSupportStencil>& c);

private:
    bool CreateTestPlane() override;
    void evaluate() override;
};

}  // namespace client
