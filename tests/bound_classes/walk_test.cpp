// Scripts may pass anything. For each class, in the running sample game, this calls every bound
// member with wrong and extreme values, and then its members in a random order. After a call that
// was taken, all properties are read and a frame runs. Errors are welcome; a crash, a hang,
// gigabytes and crowds of threads are not. A failure shows the lines of Lua that led to it.
//
//     bound_classes_tests --gtest_filter='*/UILabel:*/Tween*'
//
// A new class is covered by being listed. `walk.lua` has the few things that are said by hand. In
// `crowd_test.cpp` the classes meet.
#include <unistd.h>

#include "tests/bound_classes/caller.h"
#include "tests/bound_classes/script_text.h"

namespace walk {
namespace {

using engine::ClassInfo;
using engine::lua::Member;

constexpr int kRandomRounds = 20, kCallsInARound = 12;

class Walker : Caller {
public:
    Walker(const ClassInfo& info, Progress& progress) : Caller(progress), info_(info) {
        lua("function read_all() " + every_read(info) + " end");
    }

    void take_step(std::size_t step) {
        const auto members = info_.members();
        if (step < members.size()) return try_member(members[step]);
        std::mt19937 random(step - members.size());
        play_round(random);
    }

private:
    void begin(bool with_object) {
        begin_story();
        if (!with_object) return;
        run("self = new('" + info_.name() + "')");
        if (lua("self") != "nil") return;
        note("-- There is no way to such an object: add a recipe to walk.lua.");
        _exit(1);
    }

    void look() {
        run("read_all()");
        run_frame();
    }

    void end() { run("destroy_what_was_made()"); }

    void try_member(const Member& member) {
        // A setting goes back to what it was, so that a failure has one cause.
        const std::string setting = "class('" + info_.name() + "')." + std::string(member.name);
        const bool is_setting = member.kind == Member::kStaticProperty && member.set;
        for (const std::string& call : every_call(member)) {
            begin(needs_object(member));
            if (is_setting) run("before = " + setting);
            if (run(call)) look();
            if (is_setting) run(setting + " = before");
            end();
        }
    }

    void play_round(std::mt19937& random) {
        std::vector<const Member*> members;
        for (const ClassInfo* info = &info_; info; info = info->base()) {
            for (const Member& member : info->members()) {
                const bool changes = member.kind == Member::kFunction || member.set;
                if (needs_object(member) && changes) members.push_back(&member);
            }
        }
        if (members.empty()) return;
        begin(true);
        for (int call = 1; call <= kCallsInARound; ++call) {
            const Member& member = *members[random() % members.size()];
            run(random_call(member, random));
            if (call % 4 == 0) look();
        }
        end();
    }

    const ClassInfo& info_;
};

class Walk : public testing::TestWithParam<std::size_t> {};

TEST_P(Walk, TakesAnyValue) {
    const ClassInfo& info = *all_classes()[GetParam()];
    const auto members = info.members();
    Watched watched;
    Progress& progress = watched.progress;

    // Rounds would only find again what has failed alone.
    const auto steps = [&] { return members.size() + (HasFailure() ? 0 : kRandomRounds); };
    for (; progress.step < steps(); ++progress.step) {
        const std::size_t end = steps();
        const std::string fault = watched.run([&] {
            Walker walker(info, progress);
            for (; progress.step < end; ++progress.step) walker.take_step(progress.step);
        });
        if (fault.empty()) break;
        if (!progress.last_lines[0]) {
            ADD_FAILURE() << "the sample game " << fault << " before any call";
            break;
        }
        const bool alone = progress.step < members.size();
        ADD_FAILURE() << info.name() << (alone ? "." : "")
                      << (alone ? members[progress.step].name : "") << " " << fault
                      << " at the last of these lines:\n"
                      << progress.last_lines;
    }
}

std::vector<std::size_t> classes_with_members() {
    std::vector<std::size_t> numbers;
    for (std::size_t i = 0; i < all_classes().size(); ++i) {
        if (!all_classes()[i]->members().empty()) numbers.push_back(i);
    }
    return numbers;
}

INSTANTIATE_TEST_SUITE_P(, Walk, testing::ValuesIn(classes_with_members()), [](const auto& test) {
    std::string name = all_classes()[test.param]->name();
    std::ranges::replace_if(
        name, [](unsigned char letter) { return !std::isalnum(letter); }, '_');
    return name;
});

}  // namespace
}  // namespace walk
