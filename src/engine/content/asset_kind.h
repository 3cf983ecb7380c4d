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
// Assets are `Asset`s; where one stands for something else, its `Taken` names the class of that.
// The longest suffix that fits a file's name decides; a file that fits none is a `TextAsset`.
#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

#include "engine/content/asset.h"

namespace engine {

struct AssetKind {
    std::string_view suffix;
    const ClassInfo& (*type)();  // of what one gets, or a base of it
    std::shared_ptr<void> (*read)(std::span<const std::uint8_t> file);
    Asset* (*make)(void* data);

    // Null where the kind has none.
    void (*link)(Asset& asset, void* data, const References& refs) = nullptr;
    std::vector<std::uint8_t> (*write)(const Asset& asset, const References& refs) = nullptr;

    template <typename Kind>
    static AssetKind of();

private:
    template <typename Type>
    static const ClassInfo& taken_class() {
        if constexpr (requires { typename Type::Taken; }) {
            return class_of<typename Type::Taken>();
        } else {
            return class_of<Type>();
        }
    }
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
    AssetKind kind{Kind::suffix, &taken_class<Type>,
                   [](std::span<const std::uint8_t> file) -> std::shared_ptr<void> {
                       return std::make_shared<Data>(Kind::read(file));
                   },
                   [](void* data) -> Asset* { return Kind::make(*static_cast<Data*>(data)); }};
    if constexpr (requires { &Kind::link; }) {
        kind.link = [](Asset& asset, void* data, const References& refs) {
            Kind::link(static_cast<Type&>(asset), *static_cast<Data*>(data), refs);
        };
    }
    if constexpr (requires { &Kind::write; }) {
        kind.write = [](const Asset& asset, const References& refs) {
            return Kind::write(static_cast<const Type&>(asset), refs);
        };
    }
    return kind;
}

}  // namespace engine
