#include "core/files/zip_writer.h"

#include <map>

#include "core/files/zip_archive.h"
#include "tests/support/client_fixture.h"

namespace client {
namespace {

using testing::ElementsAre;
using testing::Pair;

struct ZipWriter : ClientTest {
    const std::string archive = writable + "/archive.zip";

    std::map<std::string, std::string> entries() const {
        const ZipArchive zip(archive);
        std::map<std::string, std::string> found;
        for (const auto& entry : zip.entries()) {
            std::string& text = found[entry.name];
            if (entry.is_folder()) continue;
            text.resize(entry.size);
            auto* const room = reinterpret_cast<std::uint8_t*>(text.data());
            EXPECT_EQ(zip.open(entry)({room, text.size()}), text.size());
        }
        return found;
    }
};

TEST_F(ZipWriter, PacksAFolderWithAllBelow) {
    make_file(writable + "/data/mylog.log", std::string(100'000, 'x'));
    make_file(writable + "/data/pictures/\xe4\xb8\xad.jpg", "a picture");
    zip_folder(writable + "/data", archive);
    EXPECT_THAT(entries(),
                ElementsAre(Pair("mylog.log", std::string(100'000, 'x')), Pair("pictures/", ""),
                            Pair("pictures/\xe4\xb8\xad.jpg", "a picture")));
}

TEST_F(ZipWriter, AnEntryEndsWhereItsArchiveSays) {
    make_file(writable + "/data/a", std::string(1'000'000, 'x'));
    zip_folder(writable + "/data", archive);
    std::string bytes = content(archive);
    bytes[bytes.find("PK\1\2") + 26] = 0;  // of the length's four bytes the third
    make_file(archive, bytes);
    const ZipArchive zip(archive);
    const ByteSource reader = zip.open(zip.entries().at(0));
    Bytes room(10'000);
    std::size_t length = 0;
    EXPECT_THROW(while (const std::size_t more = reader(room)) length += more, std::runtime_error);
    EXPECT_LE(length, zip.entries().at(0).size);
}

TEST_F(ZipWriter, ReplacesAnArchiveOnlyByAWholeOne) {
    make_file(writable + "/data/a", "first");
    zip_folder(writable + "/data", archive);
    EXPECT_THROW(zip_folder(writable + "/missing", archive), std::runtime_error);
    EXPECT_THROW(zip_folder(writable + "/data", writable + "/missing/a.zip"), std::runtime_error);
    EXPECT_THAT(entries(), ElementsAre(Pair("a", "first")));
    make_file(writable + "/data/a", "second");
    zip_folder(writable + "/data", archive);
    EXPECT_THAT(entries(), ElementsAre(Pair("a", "second")));
}

}  // namespace
}  // namespace client
