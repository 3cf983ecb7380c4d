// The studio's release key, which the client knows while this lives. Makes the files that the
// client takes for the studio's own (`core/data/release_signature.h`).
#pragma once

#include "core/data/release_signature.h"
#include "tools/release_signer/release_signer.h"

namespace client {

class ReleaseKey : public tools::ReleaseKey {
public:
    ReleaseKey() { release_key = public_digits(); }
    ~ReleaseKey() { release_key.clear(); }
    ReleaseKey(const ReleaseKey&) = delete;
    ReleaseKey& operator=(const ReleaseKey&) = delete;
};

}  // namespace client
