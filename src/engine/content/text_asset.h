// `TextAsset`: a file's bytes as they are. Every file of a bundle whose kind nobody knows is one.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "engine/content/asset.h"

namespace engine {

class TextAsset : public Asset {
public:
    TextAsset() = default;
    explicit TextAsset(std::vector<std::uint8_t> bytes) : bytes_(std::move(bytes)) {}

    const std::vector<std::uint8_t>& bytes() const { return bytes_; }
    std::string text() const { return {bytes_.begin(), bytes_.end()}; }

    static void describe(Describe<TextAsset>& c);

private:
    std::vector<std::uint8_t> bytes_;
};

}  // namespace engine
