#include "script/cookie_format.h"

#include <cstring>
#include <optional>
#include <span>
#include <stdexcept>

#include "core/data/data_deflate.h"
#include "core/data/data_encrypt.h"
#include "engine/reset.h"

namespace client::CookieManagerSpace {

static const engine::Reset reset{CFGFILE_SEED};

Bytes seal_cookie(std::string_view text) {
    std::optional<Bytes> body = DataDeflate::Deflate(as_bytes(text));
    if (!body || body->size() > text.size()) return {};
    body->resize(text.size());
    DataEncrypt::EncryptHashTableData(*body, CFGFILE_SEED);
    CookieHeader header;
    header.raw_file_size = static_cast<std::int32_t>(text.size());
    Bytes file(sizeof header);
    std::memcpy(file.data(), &header, sizeof header);
    file.insert(file.end(), body->begin(), body->end());
    return file;
}

std::string open_cookie(Bytes file) {
    CookieHeader header;
    if (file.size() < sizeof header) {
        throw std::runtime_error("cookie file size is less than CookieHeader's length  ");
    }
    std::memcpy(&header, file.data(), sizeof header);
    if (header.fourcc != CookieHeader::WINCLIENT_COOKIE_FILE) {
        throw std::runtime_error("CookieFile Format Error!");
    }
    if (header.version != CookieHeader::COOKIE_FILE_VERSION) {
        throw std::runtime_error("CookieFile Need Update!");
    }
    const std::span body = std::span(file).subspan(sizeof header);
    DataEncrypt::DecryptHashTableData(body, CFGFILE_SEED);
    // The text is as long as what follows the header, so a damaged length asks for no memory.
    std::string text;
    const bool fits = header.raw_file_size >= 0 && std::size_t(header.raw_file_size) <= body.size();
    if (fits) text.resize(header.raw_file_size);
    if (!fits ||
        !DataDeflate::Inflate(body, {reinterpret_cast<std::uint8_t*>(text.data()), text.size()})) {
        throw std::runtime_error("cookie DataDeflate.Inflate failed");
    }
    return text;
}

}  // namespace client::CookieManagerSpace
