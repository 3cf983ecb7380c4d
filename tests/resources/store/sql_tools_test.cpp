#include "resources/store/sql_tools.h"

#include "core/log/vlog.h"
#include "resources/store/res_database.h"
#include "tests/core/folders_fixture.h"

namespace client {
namespace {

class Databases : public FoldersTest {
protected:
    static constexpr const char* kName = "pack/info.vzdb";
    const std::string path = writable + "/pack/info.vzdb";

    bool opens(bool repair) {
        ResDatabase db;
        db.hold(SQLTools::OpenOrCreateDB(kName, repair));
        return db.is_open() && db.record("/new", 1, "") && db.set_client_info("key", 1);
    }
};

TEST_F(Databases, SetsADamagedOneAsideOnce) {
    make_file(path,
              "this is no database, but long enough to look like one: " + std::string(4096, 'x'));
    make_file(path + "-wal", std::string(5000, 'y'));
    make_file(path + ".broken", "an earlier one");
    EXPECT_FALSE(opens(false));
    EXPECT_TRUE(opens(true));
    EXPECT_EQ(content(path + ".broken").substr(0, 7), "this is");
    EXPECT_TRUE(opens(false));

    EXPECT_FALSE(SQLTools::OpenDB(path + ".broken"));
    EXPECT_FALSE(SQLTools::OpenDB(writable + "/missing"));
}

TEST_F(Databases, FinishesOneThatWasHalfMade) {
    make_file(path, "");
    EXPECT_TRUE(opens(false));
    {
        const SQLTools::Db db = SQLTools::OpenOrCreateDB(kName, false);
        EXPECT_TRUE(Statement(db.get(), "drop table client_info").run());
    }
    EXPECT_TRUE(opens(false));
    const SQLTools::Db db = SQLTools::OpenDB(path);
    EXPECT_TRUE(Statement(db.get(), "select 1 from update_file_info").step()) << "nothing is lost";
}

TEST_F(Databases, GivesUpWhereItCanWriteNothing) {
    make_file(writable + "/pack", "a file in place of the folder");
    EXPECT_FALSE(SQLTools::OpenOrCreateDB(kName, true));
}

TEST_F(Databases, BindsWhateverIsInAPath) {
    ResDatabase db;
    EXPECT_FALSE(db.record("/a", 1, "")) << "closed";
    db.hold(SQLTools::OpenOrCreateDB(kName, true));
    const std::string odd = "/it's'); drop table update_file_info; --";
    EXPECT_TRUE(db.record(odd, 7, "x"));
    EXPECT_EQ(db.data(odd), std::nullopt);
    db.for_each_file([&](std::string_view path, int version) {
        EXPECT_EQ(path, odd);
        EXPECT_EQ(version, 7);
    });
}

TEST_F(Databases, LetsTheSystemWriteInItsOwnTime) {
    const SQLTools::Db db = SQLTools::OpenOrCreateDB(kName, true);
    SQLTools::SetDBSyncModeOff(db.get());
    Statement mode(db.get(), "PRAGMA synchronous;");
    ASSERT_TRUE(mode.step());
    EXPECT_EQ(mode.integer(0), 0);
    SQLTools::SetDBSyncModeOff(nullptr);
}

}  // namespace
}  // namespace client
