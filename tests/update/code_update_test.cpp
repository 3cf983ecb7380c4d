#include "resources/update/code_update.h"

#include <openssl/evp.h>

#include "core/client_info.h"
#include "core/json_helper.h"
#include "core/release_signature.h"
#include "tests/core/folders_fixture.h"

namespace client {
namespace {

class CodeUpdate : public FoldersTest {
protected:
    CodeUpdate() {
        key = EVP_PKEY_Q_keygen(nullptr, nullptr, "ED25519");
        std::uint8_t digits[32];
        std::size_t length = sizeof digits;
        EVP_PKEY_get_raw_public_key(key, digits, &length);
        for (const std::uint8_t digit : digits) release_key += format("{0:x2}", digit);
        ClientInfo::IsOpenDllUpdate = true;
    }
    ~CodeUpdate() override {
        EVP_PKEY_free(key);
        release_key.clear();
        ClientInfo::IsOpenDllUpdate = false;
    }

    std::string released(const std::string& code) const {
        std::string file = code + std::string(64, '\0');
        std::size_t length = 64;
        EVP_MD_CTX* const context = EVP_MD_CTX_new();
        EVP_DigestSignInit(context, nullptr, nullptr, nullptr, key);
        EVP_DigestSign(context, reinterpret_cast<std::uint8_t*>(file.data() + code.size()), &length,
                       as_bytes(code).data(), code.size());
        EVP_MD_CTX_free(context);
        return file;
    }
    // What there is for the next start, and what it is told of it.
    std::string take() const {
        take_code_update();
        const std::string status = writable + "/dll_status.txt", code = place + ".new";
        if (!file_exists(status)) return "nothing";
        const Json flags = JsonHelper::ToObject(content(status));
        return content(code).substr(0, 4) + (flags.at("Replace") ? " replaces" : "") +
               (flags.at("Update") ? " updates" : "");
    }

    EVP_PKEY* key;
    const std::string place = writable + "/misc/android/zyn.bytes";
};

TEST_F(CodeUpdate, TakesOnlyWhatTheStudioReleased) {
    EXPECT_EQ(take(), "nothing");
    make_file(place, "code from elsewhere, which is longer than a signature would have to be");
    EXPECT_EQ(take(), "nothing");

    make_file(place, released("good"));
    EXPECT_EQ(take(), "good replaces");
    EXPECT_EQ(take(), "good updates") << "from then on";

    std::string changed = released("evil");
    changed[0] = 'E';
    make_file(place, changed);
    EXPECT_EQ(take(), "good updates");

    make_file(place, released("next"));
    ClientInfo::IsOpenDllUpdate = false;
    EXPECT_EQ(take(), "good updates");
    ClientInfo::IsOpenDllUpdate = true;
    release_key.clear();
    EXPECT_EQ(take(), "good updates") << "a client without a key takes nothing";
}

TEST_F(CodeUpdate, GoesWithoutCodeThatCantBeMoved) {
    make_file(place, released("good"));
    make_file(place + ".new/in the way", "");
    take_code_update();
    EXPECT_FALSE(file_exists(writable + "/dll_status.txt"));
}

}  // namespace
}  // namespace client
