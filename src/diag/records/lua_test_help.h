// `LuaTestHelp`: keeps a script's function for tests of the binding. Its object stays across
// scenes.
#pragma once

#include "engine/lua/values.h"
#include "engine/scene/component.h"

namespace client {

class LuaTestHelp : public engine::Component {
public:
    static LuaTestHelp& Instance();

    void TestFunCallBack(engine::LuaFunction CallBack) {
        Function_test_callBack = std::move(CallBack);
    }
    engine::LuaFunction Function_test_callBack;

    static void describe(engine::Describe<LuaTestHelp>& c);
};

}  // namespace client
