/*
 * Gives every member of a record a value, encodes it, stores the bytes in a file and logs the text
 * of a decoded copy. The copy is decoded from the bytes still in memory, so the log tells about
 * the encoding and not about the file's content. If the file can't be written, nothing is logged
 * here.
 */
#include "diag/records/protol_buf_test.h"

#include "core/files/file_helper_ex.h"
#include "core/log/vlog.h"
#include "core/util/util.h"
#include "diag/records/test_object.h"
#include "engine/application/log.h"
#include "engine/object/describe.h"

namespace client {

void ProtolBufTest::start() {
    // 14,641 days of 86,400 seconds: midnight UTC, which the log shows as 2010-02-01.
    constexpr DateTime kFirstOfFebruary2010{.seconds = 1'264'982'400};
    const TestObject object{
        .StringAttr1 = "string 1",
        .StringAttr2 = "string 2",
        .IntAttr = 300,
        .LongAttr = 1,
        .DecimalAttr = "34.10091",
        .FloatAttr = 12.3f,
        .ArrayAttr = {{600, -9, 0}},
        .ListAttr = {{"string 3", "string 5"}},
        .EmbeddedAttr = InnerObject{.Attr1 = "string 6",
                                    .Attr2 = kFirstOfFebruary2010,
                                    .Attr3 = false,
                                    .Attr4 = 8,
                                    .Attr5 = -63},
    };
    const std::string bytes = object.encode();
    const std::string file = Util::m_data_path() + "/_Resource/_effect_info.bytes";
    if (!FileHelperEx::WriteAllBytesAbs(file, as_bytes(bytes))) return;
    engine::log_info("Create scene effect info success!!");
    VLog::Log(TestObject::decode(bytes).ToString());
}

void ProtolBufTest::describe(engine::Describe<ProtolBufTest>& c) { c.base<engine::Component>(); }

}  // namespace client
