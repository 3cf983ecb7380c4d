/*
 * Stands in for the process's fsync, fdatasync and syncfs and keeps in memory what the disk would
 * hold after a power cut. Until `begin` has made the model, the calls go to the kernel; from then
 * on each one may first write out a cut and then records the synced file, folder or whole tree.
 * One mutex guards the model, so syncs from several threads take turns. `cut` uses the model
 * without asking whether there is one, so `begin` has to come first.
 */
#include "tests/update/power_cuts.h"

#include <fcntl.h>
#include <sys/resource.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <map>
#include <mutex>
#include <random>
#include <thread>

#include "tools/files.h"

namespace power_cuts {
namespace {

namespace fs = std::filesystem;

// A file or a folder, under whatever name.
struct Node {
    using Names = std::map<std::string, Node*>;

    fs::path now;  // leads to it as it is, also once it has lost its name
    bool is_folder = false;
    std::string content = {};  // on the disk
    Names names = {};
};

class Disk {
public:
    Disk(const std::string& home, fs::path cuts, unsigned one_in)
        : home_(node(home)), cuts_(std::move(cuts)), one_in_(one_in) {
        keep(*home_, true);
    }

    int sync(int file, bool everything) {
        const std::lock_guard guard(lock_);
        // The cut is written before `keep`, so it lacks what this very sync promises. `one_in`
        // must be at least 1; with 1, every sync makes a cut. Cuts 2, 4, 6 and so on take the
        // names of the moment.
        if (random_() % one_in_ == 0) {
            ++count_;
            write(*home_, cuts_ / std::to_string(count_), count_ % 2 == 0);
        }
        // syncfs records everything below `home`, whichever file it is called with.
        keep(everything ? *home_ : *node(path_of(file)), everything);
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        return 0;
    }

    void cut(const std::string& name) {
        const std::lock_guard guard(lock_);
        write(*home_, cuts_ / name, false);
    }

private:
    std::mutex lock_;
    // By inode number, so a renamed file stays the same node and keeps its content. Pointers into
    // a map stay valid as it grows. It stands before `home_`, whose initializer already adds a
    // node here.
    std::map<ino_t, Node> nodes_;
    Node* const home_;
    const fs::path cuts_;
    const unsigned one_in_;
    std::mt19937 random_{std::random_device()()};
    int count_ = 0;

    static fs::path path_of(int file) { return "/proc/self/fd/" + std::to_string(file); }

    // Each stays open, so that no other gets its number. None when it has just gone.
    Node* node(const fs::path& path) {
        const int file = ::open(path.c_str(), O_PATH);
        struct stat info;
        if (::fstat(file, &info) != 0) return nullptr;
        const auto [found, is_new] =
            nodes_.try_emplace(info.st_ino, Node{path_of(file), S_ISDIR(info.st_mode)});
        if (!is_new) ::close(file);
        return &found->second;
    }

    Node::Names names_now(const Node& folder) {
        Node::Names names;
        for (const auto& entry : fs::directory_iterator(folder.now)) {
            if (Node* const found = node(entry.path())) names[entry.path().filename()] = found;
        }
        return names;
    }

    // A folder that is synced alone gets its names only: a new file in it stays empty until it is
    // synced itself.
    void keep(Node& kept, bool with_all_below) {
        if (!kept.is_folder) {
            kept.content = tools::read_file(kept.now);
            return;
        }
        kept.names = names_now(kept);
        if (!with_all_below) return;
        for (const auto& [name, inner] : kept.names) keep(*inner, true);
    }

    void write(const Node& left, const fs::path& place, bool with_names_now) {
        if (!left.is_folder) {
            std::ofstream(place, std::ios::binary) << left.content;
            return;
        }
        fs::create_directories(place);
        for (const auto& [name, inner] : with_names_now ? names_now(left) : left.names) {
            write(*inner, place / name, with_names_now);
        }
    }
};

Disk* disk = nullptr;

int sync(long call, int file) {
    // The raw system call, because fsync by name would lead back here.
    return disk ? disk->sync(file, call == SYS_syncfs) : static_cast<int>(::syscall(call, file));
}

}  // namespace

void begin(const std::string& home, const std::string& cuts, unsigned one_in) {
    rlimit files;
    ::getrlimit(RLIMIT_NOFILE, &files);
    // Each node holds a descriptor open, so the soft limit is raised as far as the hard one
    // allows.
    files.rlim_cur = files.rlim_max;
    ::setrlimit(RLIMIT_NOFILE, &files);
    disk = new Disk(home, cuts, one_in);
}

void cut(const std::string& name) { disk->cut(name); }

}  // namespace power_cuts

// In place of the system's, for the database library too.
extern "C" {
int fsync(int file) { return power_cuts::sync(SYS_fsync, file); }
int fdatasync(int file) { return power_cuts::sync(SYS_fdatasync, file); }
int syncfs(int file) noexcept { return power_cuts::sync(SYS_syncfs, file); }
}
