#include "core/data/data_encrypt.h"

#include <algorithm>
#include <cstring>

#include "core/log/vlog.h"
#include "core/text/text.h"
#include "engine/reset.h"
#include "native/block_cipher.h"

namespace client {
namespace {

constexpr std::uint32_t kMark = 8888;

std::uint32_t word(std::span<const std::uint8_t> bytes, std::size_t at) {
    std::uint32_t value;
    std::memcpy(&value, bytes.data() + at, sizeof value);
    return value;
}

const engine::Reset reset{TextEncrypt::Key, TextEncrypt::Enabled};

}  // namespace

void DataEncrypt::EncryptHashTableData(std::span<std::uint8_t> data, std::uint32_t seed) {
    native::encipher(data, seed);
}

void DataEncrypt::DecryptHashTableData(std::span<std::uint8_t> data, std::uint32_t seed) {
    native::decipher(data, seed);
}

std::uint32_t DataEncrypt::HashString(std::uint32_t type, std::string_view text) {
    return native::hash_string(type, to_utf16(text));
}

std::uint32_t DataEncrypt::ToUInt32(std::span<const std::uint8_t> bytes, std::size_t startIndex) {
    if (!bytes.data()) {
        VLog::LogWarning("ToUInt32 value is null");
    } else if (startIndex >= bytes.size()) {
        VLog::LogWarning("ToUInt32 startIndex is bigger than value length");
    } else if (bytes.size() - startIndex < 4) {
        VLog::LogWarning("ToUInt32 tartIndex is bigger than 4");
    } else {
        return word(bytes, startIndex);
    }
    return 0;
}

std::array<std::uint8_t, 4> DataEncrypt::GetBytes(std::uint32_t value) {
    std::array<std::uint8_t, 4> bytes;
    std::memcpy(bytes.data(), &value, sizeof value);
    return bytes;
}

bool DataEncrypt::IsBufferEncrypt(std::span<const std::uint8_t> bytes) {
    return bytes.size() >= 8 && word(bytes, 0) == kMark && word(bytes, 4) == TextEncrypt::Key;
}

Bytes DataEncrypt::MakeEncryptBuffer(std::span<const std::uint8_t> plain) {
    Bytes buffer;
    buffer.reserve(kHeaderSize + plain.size());
    for (const std::uint32_t number :
         {kMark, TextEncrypt::Key, static_cast<std::uint32_t>(plain.size())}) {
        const auto bytes = GetBytes(number);
        buffer.insert(buffer.end(), bytes.begin(), bytes.end());
    }
    buffer.insert(buffer.end(), plain.begin(), plain.end());
    EncryptHashTableData(std::span(buffer).subspan(kHeaderSize), TextEncrypt::Key);
    return buffer;
}

void DataEncrypt::LoadEncryptBuffer(Bytes& bytes) {
    if (bytes.size() < kHeaderSize) return;
    // A damaged length must not make the buffer grow.
    const std::size_t length = std::min<std::size_t>(word(bytes, 8), bytes.size() - kHeaderSize);
    bytes.erase(bytes.begin(), bytes.begin() + kHeaderSize);
    bytes.resize(length);
    DecryptHashTableData(bytes, TextEncrypt::Key);
}

bool DataEncrypt::LoadEncryptBufferFromMemory(Bytes& bytes) {
    if (!TextEncrypt::Enabled || bytes.size() < kHeaderSize || !IsBufferEncrypt(bytes)) {
        return false;
    }
    LoadEncryptBuffer(bytes);
    return true;
}

}  // namespace client
