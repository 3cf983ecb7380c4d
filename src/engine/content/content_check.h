// `check_content`: what the game would miss in its bundles, before anybody plays it.
//
//     std::map<std::string, BundleFile> bundles;  // all that the game has, by their paths
//     bundles[path] = read_bundle(bytes, file_name);
//     for (const ContentFault& fault : check_content(std::move(bundles))) ...
//
// It reads shaders and every file that can refer to others as the game does, with the same kinds of
// assets and descriptions of classes (`asset_kind.h`, `describe.h`): whoever calls has listed those
// first. Each reference is looked for in all bundles of the name that it gives, as if they were
// open unless `why_closed` knows better; one without any files could not be read, and may hold
// whatever is asked of it. Pictures and meshes are decoded too. Main thread.
#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include "engine/content/bundle_file.h"

namespace engine {

struct ShaderDescription;

struct ContentFault {
    std::string bundle;     // its path
    std::string file;       // within it
    std::string what;       // no picture "medow"; there is "meadow"
    bool may_work = false;  // where a script has opened the other bundle
};

// `visit` is shown each asset that was read, and each object and component of a tree, while they
// are there, for names that only their classes understand. What it finds wrong it tells by itself.
using ContentVisitor =
    std::function<void(const std::string& bundle, const std::string& file, Object& part)>;

// Why a bundle isn't open when the game loads another, given both paths; empty when it is. "a
// window opens no other bundle", for one.
using WhyClosed = std::function<std::string(const std::string& loaded, const std::string& other)>;

std::vector<ContentFault> check_content(std::map<std::string, BundleFile> bundles,
                                        const ContentVisitor& visit = {},
                                        const WhyClosed& why_closed = {});

// What is wrong with a material's value of that name; empty when the shader reads it.
std::string why_unread(const ShaderDescription& shader, const std::string& property);

}  // namespace engine
