// Any bytes as localized texts. Each record that is read is written again with quotes and must read
// back the same; then the bytes are loaded as a table, merged, and loaded as pairs.

#include <cstdlib>

#include "ui/toolkit/localization/localization.h"

using namespace client;

namespace {

std::vector<std::uint8_t> written(const ByteReader::Record& record) {
    std::vector<std::uint8_t> line;
    for (const std::string& field : record) {
        if (!line.empty()) line.push_back(',');
        line.push_back('"');
        for (const char c : field) line.insert(line.end(), c == '"' ? 2 : 1, std::uint8_t(c));
        line.push_back('"');
    }
    return line;
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const std::uint8_t* data, std::size_t size) {
    const Localization::Bytes bytes(data, size);
    ByteReader reader(bytes);
    while (const auto record = reader.ReadCSV()) {
        if (ByteReader(written(*record)).ReadCSV() != record) std::abort();
    }

    Localization::Set("English", bytes);
    Localization::LoadCSV(bytes);
    Localization::LoadCSV(bytes.subspan(size / 2), true);
    for (const auto& [key, texts] : Localization::dictionary()) Localization::Get(key);
    return 0;
}
