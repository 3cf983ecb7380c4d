// Runs a fuzzer's entry point over the files of a folder, so that every ordinary test run
// replays its corpus: valid samples and whatever the fuzzer once found.
//
// A fuzzer is `tests/<folder>/<name>_fuzz.cpp`, its corpus the folder `<name>` beside it.
// To search for new faults: `cmake --preset fuzz && cmake --build --preset fuzz --target
// <name>_fuzz`, then run it with a scratch folder followed by the corpus folder.

#include <cstdint>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <vector>

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size);

int main(int argc, char** argv) {
    int replayed = 0;
    for (int i = 1; i < argc; ++i) {
        for (const auto& entry : std::filesystem::recursive_directory_iterator(argv[i])) {
            if (!entry.is_regular_file()) continue;
            std::ifstream file(entry.path(), std::ios::binary);
            const std::vector<char> bytes{std::istreambuf_iterator<char>(file), {}};
            LLVMFuzzerTestOneInput(reinterpret_cast<const std::uint8_t*>(bytes.data()),
                                   bytes.size());
            ++replayed;
        }
    }
    std::printf("%d inputs replayed\n", replayed);
    return replayed > 0 ? 0 : 1;
}
