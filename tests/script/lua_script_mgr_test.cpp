/*
 * Checks the manager through which C++ runs Lua: files and texts, lookups by dotted names, reloads
 * after an update, the function called each frame, and logging. Tests start the scripts with a few
 * small files, run text with DoString or DoFile, and judge by value() or by counting log lines
 * with logged(). Script errors mostly end in the log, not in an exception, so the counts matter.
 * Within a test the Lua state lives on, and globals set in one step are used in later ones.
 */
#include "script/lua_script_mgr.h"

#include "engine/application/time.h"
#include "engine/scene/frame.h"
#include "script/debugger.h"
#include "script_fixture.h"
#include "tests/support/source_path.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class LuaScriptMgrTest : public ScriptTest {};

TEST_F(LuaScriptMgrTest, WorksBeforeAnyPackageIsThere) {
    auto& scripts = Singleton<LuaScriptMgr>::Instance();
    EXPECT_EQ(LuaScriptMgr::Instance(), &scripts);
    std::optional<Bytes> text(Bytes{});
    const auto config =
        as_bytes("PlatformTable = {common = {name = 'x', level = 3}} return 5, 'y'");
    text->assign(config.begin(), config.end());
    // The text is handed over directly, so no package is needed; the name serves for messages.
    const auto results = scripts.DoFile(text, "platform/platform.lua");
    ASSERT_EQ(results->size(), 2u);
    EXPECT_EQ(results->at(0).as<int>(), 5);
    // level is the number 3 in Lua and is turned into text on request.
    EXPECT_EQ(scripts.GetLuaTable("PlatformTable.common").get<std::string>("level"), "3");

    std::string error;
    *text = Bytes{'x', ' ', 'y'};
    // "x y" doesn't compile, so there are no results, and the message with the given file name
    // goes to error.
    EXPECT_FALSE(scripts.DoFile(text, "bad.lua", &error));
    EXPECT_THAT(error, HasSubstr("bad.lua:1:"));
    EXPECT_EQ(logged("stack traceback"), 0) << "no script ran";
    scripts.DoString("nothing.here()");
    EXPECT_EQ(logged("stack traceback"), 1);  // the library's own, for want of the scripts'

    EXPECT_FALSE(scripts.DoFile("main.lua"));
    EXPECT_EQ(logged("Load lua file failed: main.lua"), 1);
    start({{"main.lua", "return 5"}});
    EXPECT_TRUE(scripts.DoFile("main.lua")) << "what wasn't there doesn't count as read";
}

TEST_F(LuaScriptMgrTest, RunsEachFileOnceUnderTheNameItWasReadBy) {
    auto& scripts = start({{"main.lua", "runs = (runs or 0) + 1 return runs"},
                           {"reload.lua", "reloads = (reloads or 0) + 1"},
                           {"a/b.lua", "return {name = ...}"}});
    // The file is recorded as main.lua. The next call uses that name and is skipped, while "main"
    // doesn't match the record and runs the file again, so runs becomes 2.
    EXPECT_EQ(scripts.DoFile("main")->front().as<int>(), 1);
    EXPECT_FALSE(scripts.DoFile("main.lua"));
    EXPECT_EQ(scripts.DoFile("main")->front().as<int>(), 2);  // the names are compared as they are
    EXPECT_EQ(value("require('a.b').name"), "a.b");
    EXPECT_EQ(value("require('a.b') == require('a.b')"), "true");

    // ReloadFile forgets which files were read, drops required modules and runs reload.lua. That
    // is why main.lua may run again below, though it was skipped above.
    scripts.ReloadFile();
    EXPECT_EQ(value("reloads"), "1");
    EXPECT_EQ(value("package.loaded['a.b']"), "nil");
    EXPECT_TRUE(scripts.DoFile("main.lua"));
    scripts.ReloadAllFile();
    EXPECT_EQ(value("reloads"), "2");
}

TEST_F(LuaScriptMgrTest, AnUpdateRenewsValueTypesUnderTheValuesThatScriptsHold) {
    auto& scripts = start({{"reload.lua", "again = require 'bit'"}});
    scripts.DoString(R"(
        function Vector3:Sum() return self.x + self.y end
        old, types = Vector3(1, 2, 3), {Vector3, Color}
        function print(text) said = text end)");
    // Packs global.lua with the added text and takes the steps of an update in order: the packages
    // must be read again before ReloadFile, or the old text would run. The checks then hold for
    // old values, for methods that scripts added and for their own print.
    const auto update = [&](const std::string& added) {
        pack(kPackage,
             {{"core/global.lua", content(source_path("sample/scripts/core/global.lua")) + added},
              {"reload.lua", "again = require 'bit'"}});
        EXPECT_TRUE(LuaLoader::Instance().ReloadPak());
        LuaLoader::Instance().Start();
        scripts.ReloadFile();
        EXPECT_EQ(value("Vector3(1, 2, 3) == old and old == types[1].New(1, 2, 3)"), "true");
        EXPECT_EQ(value("Vector3(1, 2, 3):Sum()"), "3");
        // Holds only if the update renews the type tables that scripts already keep; a new table
        // under the same name would leave types[1] behind.
        EXPECT_EQ(value("Vector3 == types[1] and Color == types[2]"), "true");
        EXPECT_EQ(value("again == bit"), "true");
        scripts.DoString("print('hello')");
        EXPECT_EQ(value("said"), "hello");
    };
    update("");
    // This text sets print to nil, yet update() still expects the scripts' own print to work
    // afterwards.
    update(
        "function Vector3:Twice() return self * 2 end  function new_helper() return 5 end"
        "  runs = (runs or 0) + 1  print = nil");
    EXPECT_EQ(value("old:Twice()"), "(2.000, 4.000, 6.000)");
    EXPECT_EQ(value("new_helper()"), "5");
    scripts.Start();
    EXPECT_EQ(value("runs"), "1") << "once for each text";

    // Types that their functions know by another name than scripts do.
    update(
        "local Own = {class = 'Vector3', __eq = Vector3.__eq}  Own.__index = Own"
        "  function Own.New(x, y, z) return setmetatable({x = x, y = y, z = z}, Own) end"
        "  Vector3 = setmetatable(Own, {__call = function(_, ...) return Own.New(...) end})");
}

TEST_F(LuaScriptMgrTest, SaysOnceWhatIsWrongAndGoesOn) {
    auto& scripts = start({{"syntax.lua", "local = 5"},
                           {"fails.lua", "local function deep() return nil + 1 end\ndeep()"}});
    const struct {
        std::function<void()> call;
        std::vector<std::string> wanted;  // each in one line of the log
    } cases[] = {
        {[&] { scripts.DoFile("none"); }, {"lua error\n loader none.lua lua file faild"}},
        {[&] { scripts.DoFile("syntax"); }, {"syntax.lua:1:"}},
        {[&] { scripts.DoFile("fails"); }, {"fails.lua:1: attempt to perform arithmetic"}},
        {[&] { scripts.DoString("x.y = 5"); },
         {"LuaState.DoString:1: attempt to index global 'x'"}},
        {[&] { scripts.DoString("require 'syntax'"); },
         {"file syntax.lua failed", "\tsyntax.lua:1: "}},
        {[&] { scripts.CallLuaFunction("no.such"); }, {"Lua function no.such not exists"}},
        {[&] { EXPECT_FALSE(scripts.GetLuaTable("Nothing")); }, {"Lua table Nothing not exists"}},
        {[&] { EXPECT_EQ(scripts.InvokeLuaFunction<int>("math.floor", "x"), 0); },
         {"Error bad argument #1 to"}},
    };
    // The log is emptied for each case, so a count of 1 means that the case itself reported the
    // text once and didn't repeat it.
    for (const auto& one : cases) {
        forget_log();
        one.call();
        for (const auto& text : one.wanted) EXPECT_EQ(logged(text), 1) << text;
    }
    // CallLuaFunction logs a missing function, while GetLuaFunction throws.
    EXPECT_THROW(scripts.GetLuaFunction("no.such"), ScriptError);
    EXPECT_TRUE(scripts.IsFuncExists("string.format"));
    // The path goes on below string.formats, which is nil; the search has to stop there instead of
    // indexing it.
    EXPECT_FALSE(scripts.IsFuncExists("string.formats.x"));
}

// Scripts are compiled once their loops have run for a while. One build of the Lua library then
// took the length of a list for another's, and each reads the fields of tables that a loop has
// replaced, if it optimises loops. Scripts may tune the compiler meanwhile.
TEST_F(LuaScriptMgrTest, LoopsThatAreCompiledComputeTheSame) {
    // Builds 100 small loops from random steps and loads each twice; jit.off keeps one copy
    // interpreted, and the sums must agree. 500 rounds are far more than LuaJIT by default needs
    // to compile a loop. The random numbers start at 1 and their products stay below 2^53, so
    // every run builds the same programs. b is a second name for a, so a length or field
    // remembered for one goes wrong when the other changes. A program whose results differ is
    // added to different, which shows it when the test fails.
    start().DoString(R"lua(
        local lists = {
            "a[i] = i", "a[#b + 1] = i", "b[#b] = nil", "sum = sum + #b",
            "sum = sum + (b[i % 7] or #a)", "if i % 9 == 0 then a[#a] = nil end",
        }
        local records = {
            "last = { hp = i }", "last = { gold = 1 }", "if i % 7 == 0 then last.bonus = i end",
            "sum = sum + (last.bonus or 1)",
        }
        local chance = 1
        local function any(steps)
            chance = chance * 48271 % 2147483647
            return steps[chance % #steps + 1]
        end
        different = ""
        for k = 1, 100 do
            if k == 30 then jit.opt.start(3) end
            if k == 60 then pcall(jit.opt.start, "+loop", "nonsense") end
            local steps = k % 2 == 0 and lists or records
            local text = "local a, last, sum = {}, { bonus = 3 }, 0 local b = a " ..
                "for i = 1, 500 do " ..
                table.concat({ any(steps), any(steps), any(steps), any(steps) }, " ") ..
                " end return sum"
            local interpreted, compiled = loadstring(text), loadstring(text)
            jit.off(interpreted)
            local _, sum = pcall(compiled)
            if sum ~= interpreted() then different = different .. text .. "\n" end
        end)lua");
    EXPECT_EQ(value("different"), "");
}

TEST_F(LuaScriptMgrTest, PrintAndErrorOnlyLog) {
    auto& scripts = start();
    scripts.DoString("print('a', 1, nil) print()");
    EXPECT_EQ(logged("a\t1\tnil"), 1);
    // Once ConfigTable exists, print logs for the value 1 but not for true or nil; without the
    // table it logs, as above.
    scripts.DoString("ConfigTable = {open_lua_print = 1} print('heard')");
    scripts.DoString("ConfigTable.open_lua_print = true print('unheard')");
    scripts.DoString("ConfigTable.open_lua_print = nil print('unheard')");
    // "unheard" contains "heard", so a count of 1 also shows that the other two prints stayed
    // silent.
    EXPECT_EQ(logged("heard"), 1);
    // Here error() logs and returns, so the statement after it runs.
    scripts.DoString("error('broken') after = 1");
    EXPECT_EQ(logged("broken"), 1);
    EXPECT_EQ(value("after"), "1");
    scripts.DoString("ConfigTable = nil print(setmetatable({}, {__tostring = function() end}))");
    EXPECT_EQ(logged("must return a string to print"), 1);
    // print calls __tostring, which calls print with the same table; a limit on nested calls has
    // to end this before the stack does.
    scripts.DoString("print(setmetatable({}, {__tostring = function(t) print(t) return 'x' end}))");
    EXPECT_EQ(logged("scripts and C++ call each other without end"), 1);
}

TEST_F(LuaScriptMgrTest, TracebacksThatFailAndThoseOfOtherThreadsEnd) {
    auto& scripts = start();
    // This traceback fails itself, and reporting its failure could ask for a traceback again
    // without end.
    scripts.DoString("asked = 0 function traceback() asked = asked + 1 error('inside') end");
    scripts.DoString("error('outside')");
    EXPECT_EQ(logged("outside"), 1);
    const std::string asked = value("asked");
    EXPECT_EQ(std::to_string(logged("inside")), asked) << "what it logs must not ask it again";

    // A Lua state may be used by one thread at a time, so a worker's message is logged without
    // asking the script for a traceback.
    std::thread([] { Debugger::LuaLog(kError, "from a worker"); }).join();
    EXPECT_EQ(logged("from a worker"), 1);
    EXPECT_EQ(value("asked"), asked);
}

TEST_F(LuaScriptMgrTest, CallsTheUpdateFunctionEachFrame) {
    auto& scripts = start();
    double seconds = 0;
    engine::Time::set_clock([&] { return seconds; });
    // Sets the starting time, so that the first delta is measured from 0.
    engine::Frame::run();
    const auto update = [&](double delta) {
        seconds += delta;
        engine::Frame::run();
        scripts.Update();
    };
    scripts.DoString("time = 0 function update(delta) time = time + delta local x = nil + 1 end");
    // No function is set yet, so this second must not count in time.
    update(1);
    EXPECT_THROW(scripts.SetLuaUpdateFun("none"), ScriptError);
    scripts.SetLuaUpdateFun("update");
    update(0.5);
    update(0.25);
    // 0.5 + 0.25: the function adds the delta before it fails, and a failure in one frame doesn't
    // keep it from being called in the next.
    EXPECT_EQ(value("time"), "0.75");
    EXPECT_EQ(logged("Error update"), 0);
    EXPECT_EQ(logged("attempt to perform arithmetic"), 2);
    scripts.SetLuaUpdateFun("");
    update(1);
    EXPECT_EQ(value("time"), "0.75");
    // The clock reads a local variable of this test, so it must be gone before that variable is.
    engine::Time::set_clock({});
}

TEST_F(LuaScriptMgrTest, GlobalsReferencesAndCommands) {
    auto& scripts = start();
    EXPECT_FALSE(scripts.PushGlobalIndexToLua("", true));
    EXPECT_TRUE(scripts.PushGlobalIndexToLua("OPEN_DEBUG_MODULE", true));
    EXPECT_EQ(value("OPEN_DEBUG_MODULE"), "true");

    scripts.DoString(
        "function GMMsg(text) said = text end function PrintLua(name) said = name end");
    const int before = scripts.state().references();
    int reference = scripts.GetLuaReference("GMMsg");
    // Gives the reference back and sets the variable to -1, so that it can't be released twice.
    // The 0 below isn't a reference taken here and is left as it is.
    LuaScriptMgr::SafeUnRef(reference);
    EXPECT_EQ(reference, -1);
    reference = 0;
    LuaScriptMgr::SafeUnRef(reference);
    EXPECT_EQ(reference, 0);
    EXPECT_EQ(scripts.state().references(), before);

    const std::string words[] = {"gm", "add", "5"};
    scripts.SendGMmsg(words);
    // The first word names the command and is dropped; the others are joined with a space before
    // each, hence the one in front.
    EXPECT_EQ(value("said"), " add 5");
    scripts.PrintLua(std::span(words, 2));
    EXPECT_EQ(value("said"), "add");
    scripts.DoString("list = {1, 2, x = 3}");
    scripts.ClearTable("list");
    EXPECT_EQ(value("next(list)"), "nil");
}

}  // namespace
}  // namespace client
