/*
 * Uploads one local file with curl, in a single blocking call. It opens the file and measures it,
 * sets up the transfer, and lets curl read from the open file while a progress callback watches
 * the stop token. Failures of the file and of the transfer both leave as exceptions derived from
 * `std::runtime_error`.
 */
#include "net/ftp_store.h"

#include <curl/curl.h>

#include <cerrno>
#include <cstdio>
#include <memory>
#include <stdexcept>
#include <system_error>

#include "net/http/http_lines.h"

namespace client {

void ftp_store(const std::string& url, const std::string& file, const engine::StopToken& stop) {
    constexpr long kSeconds = 10;
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> content(std::fopen(file.c_str(), "rbe"),
                                                                  std::fclose);
    if (!content || std::fseek(content.get(), 0, SEEK_END) != 0) {
        throw std::system_error(errno, std::generic_category(), file);
    }
    const HttpLine line;
    // curl takes the value as a variadic argument and can't convert it, so numbers must be passed
    // as exactly `long` or `curl_off_t`.
    const auto set = [&line](CURLoption option, auto value) {
        curl_easy_setopt(line.easy, option, value);
    };
    char reason[CURL_ERROR_SIZE] = "";
    set(CURLOPT_URL, url.c_str());
    set(CURLOPT_PROTOCOLS_STR, "ftp,ftps");
    set(CURLOPT_PROXY, "");
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_ERRORBUFFER, reason);
    set(CURLOPT_UPLOAD, 1L);
    set(CURLOPT_INFILESIZE_LARGE, curl_off_t{std::ftell(content.get())});
    // Measuring has left the position at the end, where curl would find nothing to read.
    std::rewind(content.get());
    set(CURLOPT_READDATA, content.get());
    set(CURLOPT_CONNECTTIMEOUT, kSeconds);
    set(CURLOPT_SERVER_RESPONSE_TIMEOUT, kSeconds);
    set(CURLOPT_LOW_SPEED_LIMIT, 1L);
    set(CURLOPT_LOW_SPEED_TIME, kSeconds);
    set(CURLOPT_NOPROGRESS, 0L);
    set(CURLOPT_XFERINFODATA, &stop);
    set(
        CURLOPT_XFERINFOFUNCTION,
        +[](void* token, curl_off_t, curl_off_t, curl_off_t, curl_off_t) -> int {
            // Anything but 0 makes curl abort the transfer, which then ends as an error below.
            return static_cast<const engine::StopToken*>(token)->stop_requested();
        });
    const CURLcode result = curl_easy_perform(line.easy);
    // curl doesn't fill the buffer for every error; the code's general text stands in then.
    if (result != CURLE_OK)
        throw std::runtime_error(reason[0] ? reason : curl_easy_strerror(result));
}

}  // namespace client
