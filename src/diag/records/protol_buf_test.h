// `ProtolBufTest`: writes a filled `TestObject` into the installed package's folder at its start,
// reads it back and logs it. On a phone that folder can't be written, which ends it there.
#pragma once

#include "engine/scene/component.h"

namespace client {

class ProtolBufTest : public engine::Component {
public:
    void start() override;
    static void describe(engine::Describe<ProtolBufTest>& c);
};

}  // namespace client
