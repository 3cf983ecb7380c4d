// Which lists keep growing.

#include <deque>
#include <map>

#include "diag/checks/collection_element_count.h"
#include "engine/object/describe.h"
#include "tests/support/client_fixture.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

// A record and an engine object with the same members.
struct Lists {
    std::vector<int> list, still;
    std::map<int, int> others;
    // Static, so records share this one container, yet it is registered and reported like the
    // members.
    static inline std::deque<int> shared;
};

struct Notes : Lists {
    static void describe(engine::Describe<Notes>& c) {
        c.collection<&Notes::list>("list")
            .collection<&Notes::still>("still")
            .collection<&Notes::others>("others")
            .collection<&Notes::shared>("shared");
    }
};

struct Basket : engine::Object, Lists {
    static void describe(engine::Describe<Basket>& c) { c.collection<&Basket::list>("list"); }
};

// Added in the first test below and expected to be absent from its report.
struct NotesBetterList {
    std::vector<int> list;
    static void describe(engine::Describe<NotesBetterList>& c) {
        c.collection<&NotesBetterList::list>("list");
    }
};

struct Collections : ClientTest {
    using Count = CollectionElementCount;
    Lines report() {
        // The log is emptied first, so that the result holds the lines of this report and nothing
        // earlier.
        forget_log();
        Count::AnalyzeCollectionElementCount();
        return log();
    }
};

TEST_F(Collections, ReportWhatGrewSinceTheBeginning) {
    Count::OpenCollectionElementCount = true;
    const auto notes = std::make_shared<Notes>();
    // The starting capacity is taken when the instance is added, so this reserve has to come
    // before it and the larger one after.
    notes->list.reserve(4);
    Count::AddOneNewInstance(notes);
    // Adding the same record again must not list it twice.
    Count::AddOneNewInstance(notes);
    Count::AddOneNewInstance(std::make_shared<NotesBetterList>());
    notes->others = {{1, 1}, {2, 2}};
    notes->list.reserve(16);
    notes->list = {1, 2, 3};
    Count::UpdateCollectionElementInfo();
    // Clearing empties the list but keeps its capacity. The second sample must therefore leave
    // maxCount at 3, the highest seen, and endCapacity at 16.
    notes->list.clear();
    notes->others.clear();
    Count::UpdateCollectionElementInfo();

    const std::string begin =
        "\n\nBegin Print Instance collection capacity and count, onlyPrintInfoWhenNeeded = ";
    const std::string end = "End Print Instance collection capacity and count";
    const std::string grown = "\t\tlist, beginCapacity = 4, endCapacity = 16, maxCount = 3";
    EXPECT_THAT(report(),
                ElementsAre(begin + "False", "ClassName : Notes", "\tList field is below:", grown,
                            "\t\tstill, beginCapacity = 0, endCapacity = 0, maxCount = 0",
                            "\tOther Collection field is below:", "\t\tothers, maxCount = 2",
                            "\t\tshared, maxCount = 0", end));
    // Now a list whose capacity never changed, such as still, is left out. Other collections are
    // printed regardless, even with a maxCount of 0.
    Count::onlyPrintInfoWhenNeeded = true;
    EXPECT_THAT(report(),
                ElementsAre(begin + "True", "ClassName : Notes", "\tList field is below:", grown,
                            "\tOther Collection field is below:", "\t\tothers, maxCount = 2",
                            "\t\tshared, maxCount = 0", end));
}

TEST_F(Collections, KeepRecordsAndTheFiguresOfObjects) {
    Count::OpenCollectionElementCount = true;
    std::weak_ptr<Notes> record;
    {
        const auto notes = std::make_shared<Notes>();
        record = notes;
        Count::AddOneNewInstance(notes);
    }
    // The test has dropped its own pointer, so the record lives on because the counter holds a
    // reference to it.
    EXPECT_FALSE(record.expired());

    auto* const basket = engine::make<Basket>();
    Count::AddOneNewInstance(basket);
    basket->list = {1, 2};
    Count::UpdateCollectionElementInfo();
    // An engine object can be destroyed while it is being watched. The next sample must cope with
    // that, and the figures taken before, two elements at most, must still be reported.
    engine::destroy_now(basket);
    engine::Objects::end_frame();
    Count::UpdateCollectionElementInfo();
    EXPECT_THAT(report(),
                testing::Contains("\t\tlist, beginCapacity = 0, endCapacity = 2, maxCount = 2"));
}

TEST_F(Collections, AreLeftAloneWhileItIsOff) {
    const auto notes = std::make_shared<Notes>();
    Count::AddOneNewInstance(notes);
    Count::UpdateCollectionElementInfo();
    EXPECT_THAT(report(), IsEmpty());
    // A count of 1 proves that no reference was stored while the switch was off.
    EXPECT_EQ(notes.use_count(), 1);
}

}  // namespace
}  // namespace client
