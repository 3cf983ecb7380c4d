// The web service as a program of its own:
//
//     studio_service --port=8080 --serve=/res=content --serve=/backup=content --pace=1000000
//
// serves the files of folders below their prefixes until it is ended. Without a port it takes a
// free one; the first line that it prints is its address. `--pace` limits each later folder to so
// many bytes a second.
#include <unistd.h>

#include <cstdlib>
#include <exception>
#include <iostream>

#include "tools/studio_service/http_service.h"

int main(int argc, char** argv) try {
    int port = 0;
    service::Answer manner;
    std::vector<std::function<void(service::HttpService&)>> folders;
    for (int i = 1; i < argc; ++i) {
        const std::string argument = argv[i];
        const std::size_t name_end = argument.find('=');
        const std::string name = argument.substr(0, name_end);
        const std::string value = name_end == argument.npos ? "" : argument.substr(name_end + 1);
        const std::size_t prefix_end = value.find('=');
        if (name == "--port") {
            port = std::stoi(value);
        } else if (name == "--pace") {
            manner.pace = std::stoll(value);
        } else if (name == "--serve" && prefix_end != value.npos) {
            folders.push_back([=](service::HttpService& studio) {
                studio.serve_folder(value.substr(0, prefix_end), value.substr(prefix_end + 1),
                                    manner);
            });
        } else {
            std::cerr
                << "usage: studio_service [--port=N] [--pace=BYTES] --serve=PREFIX=FOLDER ...\n";
            return 2;
        }
    }

    service::HttpService studio(port);
    for (const auto& serve : folders) serve(studio);
    std::cout << studio.url() << std::endl;
    for (;;) pause();
} catch (const std::exception& error) {
    std::cerr << "studio_service: " << error.what() << '\n';
    return 1;
}
