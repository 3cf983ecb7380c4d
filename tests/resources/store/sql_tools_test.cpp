/*
 * Checks opening, repairing and writing the client's SQLite databases under bad conditions:
 * damaged or half-made files, a folder that can't be made, odd paths and a full disk. The tests
 * open a database through SQLTools, hand the connection to a ResDatabase with hold(), and write a
 * file row and a number to see whether it really works.
 */
#include "resources/store/sql_tools.h"

#include <sys/resource.h>

#include <csignal>

#include "core/log/vlog.h"
#include "resources/store/res_database.h"
#include "tests/core/folders_fixture.h"

namespace client {
namespace {

class Databases : public FoldersTest {
protected:
    static constexpr const char* kName = "pack/info.vzdb";
    const std::string path = writable + "/pack/info.vzdb";

    static bool record(ResDatabase& db, std::string_view file, int version) {
        const ResDatabase::FileRow row{file, version, ""};
        return db.record({&row, 1});
    }
    // Opening alone proves little, so this also writes to both tables that the tests rely on.
    bool opens(bool repair) {
        ResDatabase db;
        db.hold(SQLTools::OpenOrCreateDB(kName, repair));
        return db.is_open() && record(db, "/new", 1) && db.set_client_info("key", 1);
    }
};

// Without repair the damaged file stays where it is and can't be opened. With repair it is moved
// to ".broken", where it replaces the earlier one, and a new database takes its place, which then
// opens without repair.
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

// An empty file is what remains when the client is killed right after creating it. A missing table
// is made anew without touching the rows of the other.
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
    // Nothing is held yet, so recording reports failure.
    EXPECT_FALSE(record(db, "/a", 1)) << "closed";
    db.hold(SQLTools::OpenOrCreateDB(kName, true));
    // Pasted into a statement, this path would end the string and drop the table; as a bound value
    // it comes back unchanged.
    const std::string odd = "/it's'); drop table update_file_info; --";
    EXPECT_TRUE(record(db, odd, 7));
    EXPECT_EQ(db.data(odd), std::nullopt);
    db.for_each_file([&](std::string_view path, int version) {
        EXPECT_EQ(path, odd);
        EXPECT_EQ(version, 7);
    });
}

TEST_F(Databases, HasAWriteAheadLogOnlyBySetting) {
    const auto after = [](void (*set)(sqlite3*)) {
        const SQLTools::Db db = SQLTools::OpenOrCreateDB(kName, true);
        set(db.get());
        // Both values are read over the connection that was set, because synchronous belongs to a
        // connection and isn't stored in the file. The result joins them, so "wal0" is a
        // write-ahead log with synchronous off.
        Statement mode(
            db.get(),
            "select journal_mode || synchronous from pragma_journal_mode, pragma_synchronous");
        return mode.step() ? std::string(mode.text(0)) : "";
    };
    EXPECT_EQ(after(SQLTools::SetDBSyncModeOff), "wal0");
    // The write-ahead mode from the call before is stored in the file, so this also shows that it
    // is turned back.
    EXPECT_EQ(after(SQLTools::SetDBSyncModeOn), "delete3");
    // A null connection must be tolerated.
    SQLTools::SetDBSyncModeOff(nullptr);
}

// A database that can't be written must still open and be read, and must not be taken for a
// damaged one, or repair would set all its rows aside.
TEST_F(Databases, OpensOnAFullDiskWithAllItsRows) {
    for (const auto set_mode : {SQLTools::SetDBSyncModeOn, SQLTools::SetDBSyncModeOff}) {
        ASSERT_TRUE(opens(true));
        set_mode(SQLTools::OpenOrCreateDB(kName, true).get());

        rlimit room;
        getrlimit(RLIMIT_FSIZE, &room);
        // A file size limit of 0 imitates the full disk. The hard limit stays as it was, so that
        // the soft one can be raised again.
        const rlimit none{0, room.rlim_max};
        // Writing past the limit raises SIGXFSZ, which would end the process, so it is ignored
        // before the limit drops and handled again only after the limit is back.
        const auto handler = std::signal(SIGXFSZ, SIG_IGN);
        setrlimit(RLIMIT_FSIZE, &none);
        ResDatabase db;
        db.hold(SQLTools::OpenOrCreateDB(kName, true));
        const bool recorded = record(db, "/more", 1);
        setrlimit(RLIMIT_FSIZE, &room);
        std::signal(SIGXFSZ, handler);

        EXPECT_FALSE(recorded);
        EXPECT_EQ(db.client_info("key"), 1);
        EXPECT_TRUE(record(db, "/later", 1));
        EXPECT_FALSE(std::filesystem::exists(path + ".broken"));
    }
}

}  // namespace
}  // namespace client
