// `ClientTest`: a fresh client for one test, with all classes, the desktop's host activity, folders
// of its own, a clock that only `frame` moves, and every line that it logs.
//
//     using Lamps = ClientTest;
//     TEST_F(Lamps, GoOut) {
//         lua("lamp = Engine.SceneObject.New('lamp') Engine.SceneObject.Destroy(lamp)");
//         frame();
//         EXPECT_EQ(lua("Engine.SceneObject.Find('lamp')"), "nil");
//         EXPECT_THAT(errors(), IsEmpty());
//     }
//
// Nothing needs cleaning up: objects, services, settings and hooks are reset before and after
// (`engine/reset.h` says how static state joins). That is after the members of a derived fixture
// have ended: one whose members are still called while the client ends says `end_client()` in its
// destructor.
#pragma once

#include <gmock/gmock.h>

#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace engine {
class Bundle;
class Object;
}  // namespace engine

namespace client {

class LuaScriptMgr;

class ClientTest : public testing::Test {
public:
    using Lines = std::vector<std::string>;

    ClientTest();
    ~ClientTest() override;
    static void end_client();

    // ---- Files ----

    std::string folder;    // temporary; holds the other two
    std::string package;   // what is installed: nothing at first
    std::string writable;  // what the client writes

    static void make_file(const std::string& path, std::string_view content);  // and its folders
    static std::string content(const std::string& path);

    // ---- Time: it begins at 0. `engine::Time::set_clock({})` gives the machine's ----

    static constexpr double kFrameTime = 1.0 / 64;  // adds up without rounding
    void frame(double seconds = kFrameTime);
    void frames(int count, double seconds = kFrameTime);
    // For what other threads do: the clock goes as the machine's meanwhile. Fails after a minute.
    void frames_until(const std::function<bool()>& holds);
    // The same with the clock at a stand, so that nothing ages or times out on a busy machine.
    void wait(const std::function<bool()>& holds);
    void wait_until(const std::string& condition);  // of a script

    // ---- Scripts. The first use starts them, with the sample's "core/global" and all classes ----

    // Runs statements or works out an expression, and gives the results as texts with ", " between
    // them. The test fails where the script does: say `assert`, since `error` only logs.
    std::string lua(const std::string& script);
    // The message of a script that is meant to fail; empty when it doesn't.
    std::string lua_failure(const std::string& script);
    LuaScriptMgr& scripts();
    // Gives scripts the object as a global.
    void expose(const std::string& name, engine::Object* object);
    // Before the first use: a package of "core/global" and these, such as "game/hello.lua".
    void install_scripts(std::map<std::string, std::string> files = {}) const;

    // ---- The log: all of the client's, and the engine's warnings and errors. Any thread ----

    static Lines log();
    static long logged(std::string_view text);  // how many lines hold it
    static Lines errors();
    static void forget_log();

    // ---- The sample game, as the build has written it ----

    void install_sample() const;  // files that the package has already stay
    // One of its bundles, such as "shader/shaderEX", with all assets loaded: `Shader::find` then
    // knows its shaders.
    static engine::Bundle* sample_bundle(const std::string& name);
    // Installs it, opens its real first scene, and runs frames
    // until the scripts' `start` has been called. It asks no service for updates.
    void start_game();

    // ---- Drawing: nothing is drawn until this. `engine::Graphics::capture` gives the picture ----

    static void draw_off_screen(int width, int height);

private:
    bool run(const std::string& script, std::string& outcome);

    double seconds_ = 0;
    bool scripts_started_ = false;
    int listener_ = 0;
};

}  // namespace client
