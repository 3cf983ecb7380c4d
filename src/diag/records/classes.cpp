#include "diag/records/classes.h"

#include "diag/records/lua_test_help.h"
#include "diag/records/protol_buf_test.h"
#include "diag/records/qing_gong_debug.h"
#include "engine/object/describe.h"

namespace client {

void add_record_classes() { engine::Classes::add<LuaTestHelp, ProtolBufTest, QingGongDebug>(); }

}  // namespace client
