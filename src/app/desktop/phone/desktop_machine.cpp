/*
 * Answers questions about the machine from the text files that Linux keeps under /proc and /sys,
 * and from a few system calls. `first_line` serves files with a single value, `each_entry` those
 * with named lines. A file that can't be opened gives empty text or no entries instead of an
 * error, and the callers turn that into 0, empty text or a default. Nothing is stored here between
 * calls, so a changing value such as the network is looked up anew.
 */
#include "app/desktop/phone/desktop_machine.h"

#include <ifaddrs.h>
#include <net/if.h>
#include <netinet/in.h>
#include <sys/utsname.h>
#include <unistd.h>

#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <string_view>
#include <thread>

#include "core/text/text.h"

namespace client {
namespace {

std::string first_line(const std::filesystem::path& path) {
    std::string line;
    std::ifstream file(path);
    std::getline(file, line);
    return line;
}

// Calls `use` for each text behind a name in a file of the form "name : text".
template <typename Use>
void each_entry(const char* path, std::string_view name, Use use) {
    std::ifstream file(path);
    for (std::string line; std::getline(file, line);) {
        // The name is compared as a beginning only. The text that is passed on still has the
        // blanks after the colon and a unit such as "kB".
        const std::size_t colon = line.find(':');
        if (line.starts_with(name) && colon != line.npos) use(line.substr(colon + 1));
    }
}

double largest_number(const char* path, std::string_view name) {
    double largest = 0;
    each_entry(path, name, [&](const std::string& text) {
        // `strtod` skips leading blanks and stops at the unit; text without a number counts as 0.
        largest = std::max(largest, std::strtod(text.c_str(), nullptr));
    });
    return largest;
}

std::string processor_name() {
    std::string name;
    // The file has one such line for each processor; the last one stays.
    each_entry("/proc/cpuinfo", "model name", [&](const std::string& text) { name = text; });
    return std::string(trimmed(name));
}

// Of a locale such as "de_DE.UTF-8"; English for one that names none.
std::string language_of(std::string_view locale) {
    // Tested before the general rule, which would make "zh" of them. "zh_CN.UTF-8" does become
    // "zh", and "C" or "POSIX" become "en".
    for (const std::string_view traditional : {"zh_TW", "zh_HK", "zh_MO"}) {
        if (locale.starts_with(traditional)) return "zh-hant";
    }
    const bool named = locale.size() >= 2 && std::islower(locale[0]) && std::islower(locale[1]);
    return named ? std::string(locale.substr(0, 2)) : "en";
}

// One that others can answer to: each interface gives itself an address of IPv6 for its own link.
bool has_address(const sockaddr* address) {
    // An interface can be listed without an address, so null is a normal case here.
    if (!address || address->sa_family != AF_INET6) return address && address->sa_family == AF_INET;
    return !IN6_IS_ADDR_LINKLOCAL(&reinterpret_cast<const sockaddr_in6*>(address)->sin6_addr);
}

std::string user_locale() {
    // In the order of precedence that POSIX gives them; an empty variable counts as unset.
    for (const char* name : {"LC_ALL", "LC_MESSAGES", "LANG"}) {
        const char* const locale = std::getenv(name);
        if (locale && *locale) return locale;
    }
    return {};
}

}  // namespace

// The values are taken once, but `online` is a function that asks the network at each call. Memory
// goes from kB to MB: 16384000 becomes 16000.
engine::Device device_here(engine::GraphicsFeatures graphics) {
    return {.model = first_line("/sys/class/dmi/id/product_name"),
            .language = language_of(user_locale()),
            .processor = processor_name(),
            .processors = processor_cores(),
            .memory = static_cast<int>(largest_number("/proc/meminfo", "MemTotal") / 1024),
            .online = [] { return network().connected; },
            .graphics = std::move(graphics)};
}

int processor_cores() { return static_cast<int>(std::thread::hardware_concurrency()); }

std::int32_t processor_frequency() {
    const std::string told = first_line("/sys/devices/system/cpu/cpu0/cpufreq/cpuinfo_max_freq");
    if (!told.empty()) return static_cast<std::int32_t>(std::strtol(told.c_str(), nullptr, 10));
    // Without the kernel's maximum, the fastest processor's present speed has to do, from MHz to
    // kHz: 3600.5 gives 3600500.
    return static_cast<std::int32_t>(largest_number("/proc/cpuinfo", "cpu MHz") * 1000);
}

std::int64_t free_memory() {
    // Widened to 64 bits before kB become bytes, as the product can exceed 32 bits.
    return static_cast<std::int64_t>(largest_number("/proc/meminfo", "MemAvailable")) * 1024;
}

Network network() {
    Network found;
    ifaddrs* list = nullptr;
    if (getifaddrs(&list) != 0) return found;
    for (const ifaddrs* at = list; at && !found.connected; at = at->ifa_next) {
        constexpr unsigned kReady = IFF_UP | IFF_RUNNING;
        if (!has_address(at->ifa_addr)) continue;
        // The mask includes the loopback flag but the comparison doesn't, so both ready flags must
        // be set and that one clear.
        if ((at->ifa_flags & (kReady | IFF_LOOPBACK)) != kReady) continue;
        // Copies what it needs from the list before that is freed; the first match ends the loop.
        found = {true, first_line(std::string("/sys/class/net/") + at->ifa_name + "/address")};
    }
    freeifaddrs(list);
    return found;
}

int battery_level() {
    // With an error code, a missing folder gives an empty loop instead of an exception.
    std::error_code none;
    for (const auto& supply :
         std::filesystem::directory_iterator("/sys/class/power_supply", none)) {
        const std::string percent = first_line(supply.path() / "capacity");
        // A supply without a charge, such as a mains adapter, has no such file and is passed over.
        if (!percent.empty()) return static_cast<int>(std::strtol(percent.c_str(), nullptr, 10));
    }
    return 100;
}

std::string machine_maker() { return first_line("/sys/class/dmi/id/sys_vendor"); }

std::string system_version() {
    utsname system;
    if (uname(&system) != 0) return {};
    return std::string(system.sysname) + " " + system.release;
}

}  // namespace client
