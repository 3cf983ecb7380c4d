// `ClientInfo`: what the launch configuration service told this client about downloads.
#pragma once

#include <string>

namespace client {

class ClientInfo {
public:
    static inline std::string resRoot;     // where resources are downloaded from
    static inline std::string resRootBak;  // the same, when that one fails
    static inline int remoteResVersion = 0;
    static inline bool bOpenUrlRewrite = false;  // download addresses name the version's folder
};

}  // namespace client
