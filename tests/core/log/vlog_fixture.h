// A log of its own for one test: its folder, and recorded hooks.
#pragma once

#include <filesystem>
#include <fstream>
#include <sstream>
#include <string>
#include <vector>

#include "core/log/vlog.h"
#include "engine/application/log.h"
#include "tests/support/client_fixture.h"

namespace client {

class VLogTest : public ClientTest {
protected:
    VLogTest() {
        echoed.clear();
        printed.clear();
        alerts.clear();
    }

    ~VLogTest() override { engine::log_messages().remove(console_); }

    void record_hooks() {
        VLog::remote_echo = [](std::string_view text) { echoed.emplace_back(text); };
        console_ = engine::log_messages().add([](engine::LogKind kind, const std::string& text) {
            printed.push_back(kind == engine::LogKind::kInfo ? text : "not plain: " + text);
        });
        VLog::alertWindow = [](std::string_view type, std::string_view text, bool upload) {
            alerts.push_back(std::string(type) + (upload ? "+" : "-") + std::string(text));
        };
    }

    void write_file(const std::string& name, const std::string& content) const {
        std::ofstream(folder / name, std::ios::binary) << content;
    }

    std::string read_file(const std::string& name) const {
        std::ostringstream out;
        out << std::ifstream(folder / name, std::ios::binary).rdbuf();
        return out.str();
    }

    std::vector<std::string> lines(const std::string& name) const {
        std::vector<std::string> out;
        std::istringstream in(read_file(name));
        for (std::string line; std::getline(in, line);) out.push_back(line);
        return out;
    }

    // The name of this run's file: OpenLog writes it on the last line of "log.in".
    std::string log_name() const { return lines("log.in").back(); }

    static inline Lines echoed, printed, alerts;
    const std::filesystem::path folder = writable;

private:
    int console_ = 0;
};

}  // namespace client
