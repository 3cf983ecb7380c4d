// `Arrival`: a resource that has come whole, by a download or out of an archive, and still has to
// get into its place and its row (`ResService::take_in`).
#pragma once

#include <string>

namespace client {

struct Arrival {
    std::string path;    // of the resource
    std::string beside;  // where its content lies now, which may be its place
    std::string place;
    int version = 0;
    std::string md5;
    bool has_row = true;

    bool taken_in = false;  // the answer
};

}  // namespace client
