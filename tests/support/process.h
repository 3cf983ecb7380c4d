// `Process`: a program that a test starts, with its output line by line.
//
//     Process client({"game", "--headless=1"}, {"STUDIO_URL=" + url});
//     EXPECT_TRUE(client.comes_to("Enter State: FileDownload"));
//     client.kill();
//
// It is killed at the end of this object if it still runs. Errors that it prints belong to its
// output.
#pragma once

#include <sys/types.h>

#include <cstdio>
#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class Process {
public:
    // `settings` are added to its environment, each "NAME=value".
    explicit Process(std::vector<std::string> words, std::vector<std::string> settings = {});
    ~Process();
    Process(const Process&) = delete;
    Process& operator=(const Process&) = delete;

    std::optional<std::string> line();  // none once it has ended
    // Reads on to the line with that text. False when there is none.
    bool comes_to(std::string_view text);

    bool runs() const;
    void kill();
    // Waits for its end. The exit code, or minus the signal that ended it.
    int end();

    // The folder of the running test program.
    static std::filesystem::path own_folder();

private:
    pid_t id_ = 0;
    std::optional<int> result_;
    FILE* output_ = nullptr;
    int input_ = -1;  // open as long as this object lives
};
