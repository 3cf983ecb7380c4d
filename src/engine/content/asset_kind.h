// `AssetKinds`: which files of a bundle hold which assets, and how these are read and made.
//
// A kind is a struct of static members, added once at start-up with
// `AssetKinds::add<PngTexture>()`:
//
//     struct PngTexture {
//         using Type = Texture;
//         static constexpr std::string_view suffix = ".png";
//
//         // On any thread: the file as plain data. Throws `ContentError` when it is damaged.
//         static Pixels read(std::span<const std::uint8_t> file);
//
//         // On the main thread: the asset. The data isn't needed after this and `link`.
//         static Texture* make(Pixels& pixels);
//
//         // Only for assets that refer to others. Runs after `make`, so that assets may refer to
//         // each other in circles; those that `refs` gives may still wait for their own `link`.
//         static void link(Texture& asset, Pixels& pixels, const References& refs);
//
//         // Only where tools and tests write the kind: the asset as a file.
//         static std::vector<std::uint8_t> write(const Texture& asset, const References& refs);
//     };
//
// The longest suffix that fits a file's name decides; a file that fits none is a `TextAsset`.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "engine/object/class_info.h"

namespace engine {

struct AssetKind {
    std::string_view suffix;
    const ClassInfo& (*type)();
    std::shared_ptr<void> (*read)(std::span<const std::uint8_t> file);
    Object* (*make)(void* data);

    // Null where the kind has none.
    void (*link)(Object& asset, void* data, const References& refs) = nullptr;
    std::vector<std::uint8_t> (*write)(const Object& asset, const References& refs) = nullptr;

    template <typename Kind>
    static AssetKind of();
};

class AssetKinds {
public:
    template <typename Kind>
    static void add() {
        add(AssetKind::of<Kind>());
    }
    static void add(const AssetKind& kind);

    // The kind of a file, by its name.
    static const AssetKind& of_file(std::string_view name);
};

template <typename Kind>
AssetKind AssetKind::of() {
    using Type = typename Kind::Type;
    using Data = decltype(Kind::read({}));
    AssetKind kind{Kind::suffix, &class_of<Type>,
                   [](std::span<const std::uint8_t> file) -> std::shared_ptr<void> {
                       return std::make_shared<Data>(Kind::read(file));
                   },
                   [](void* data) -> Object* { return Kind::make(*static_cast<Data*>(data)); }};
    if constexpr (requires { &Kind::link; }) {
        kind.link = [](Object& asset, void* data, const References& refs) {
            Kind::link(static_cast<Type&>(asset), *static_cast<Data*>(data), refs);
        };
    }
    if constexpr (requires { &Kind::write; }) {
        kind.write = [](const Object& asset, const References& refs) {
            return Kind::write(static_cast<const Type&>(asset), refs);
        };
    }
    return kind;
}

}  // namespace engine
