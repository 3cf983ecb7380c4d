/*
 * Puts code files at `place`, has take_code_update() judge them, and checks which code then stands
 * ready. take() runs it and sums up what it left on disk, the status file and the code beside
 * `place`, in a few words. The steps of a test build on each other: what one take() left is still
 * there for the next, so their order matters.
 */
#include "resources/update/code_update.h"

#include "core/data/json_helper.h"
#include "core/files/dll_status.h"
#include "core/settings/client_info.h"
#include "tests/core/folders_fixture.h"
#include "tests/support/release_key.h"

namespace client {
namespace {

class CodeUpdate : public FoldersTest {
protected:
    CodeUpdate() { ClientInfo::IsOpenDllUpdate = true; }

    // What there is for the next start, and what it is told of it.
    std::string take() const {
        // Without a status file the code isn't looked at. With one, the first four bytes stand for
        // the code, which is why the tests' codes have four letters.
        take_code_update();
        const std::string status = writable + "/dll_status.txt", code = place + ".new";
        if (!file_exists(status)) return "nothing";
        const Json flags = JsonHelper::ToObject(content(status));
        return content(code).substr(0, 4) + (flags.at("Replace") ? " replaces" : "") +
               (flags.at("Update") ? " updates" : "");
    }

    std::string released(const std::string& code, int version = 2) const {
        return studio.released(DllStatus::kModule, version, code);
    }

    const ReleaseKey studio;
    const std::string place = writable + "/misc/android/zyn.bytes";
};

TEST_F(CodeUpdate, TakesOnlyWhatTheStudioReleased) {
    EXPECT_EQ(take(), "nothing");
    make_file(place, "code from elsewhere, which is longer than a signature would have to be");
    EXPECT_EQ(take(), "nothing");

    make_file(place, released("good"));
    EXPECT_EQ(take(), "good replaces");
    EXPECT_EQ(take(), "good updates") << "from then on";

    std::string changed = released("evil");
    // Changed after it was released, so the content no longer fits its signature. The code taken
    // before has to stay.
    changed[0] = 'E';
    make_file(place, changed);
    EXPECT_EQ(take(), "good updates");

    // Properly released, but as version 1, while "good" has version 2 by default.
    make_file(place, released("past", 1));
    EXPECT_EQ(take(), "good updates") << "nothing older";

    // This file stays in place for both checks that follow: first with the switch off, then with
    // the switch on and no key.
    make_file(place, released("next"));
    ClientInfo::IsOpenDllUpdate = false;
    EXPECT_EQ(take(), "good updates");
    ClientInfo::IsOpenDllUpdate = true;
    release_key.clear();
    EXPECT_EQ(take(), "good updates") << "a client without a key takes nothing";
}

TEST_F(CodeUpdate, GoesWithoutCodeThatCantBeMoved) {
    make_file(place, released("good"));
    // This makes a folder of the name the code should be moved to, and a file can't replace a
    // folder. A status written all the same would announce code that isn't there.
    make_file(place + ".new/in the way", "");
    take_code_update();
    EXPECT_FALSE(file_exists(writable + "/dll_status.txt"));
}

}  // namespace
}  // namespace client
