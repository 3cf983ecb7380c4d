// Shaders as people write them, turned into the whole texts that a bundle holds. Beyond what
// `src/engine/graphics/shading/shader.h` describes, a source can have two kinds of lines:
//
//     include "ui/clip.inc"                 # that text stands here, among settings or inside code
//
//     twin gray "{}_Gray" GRAY              # one more shader from this source: its group, its name
//     twin clip "Hidden/{} 1" PANELS=1      # made from this shader's, and what is defined for its
//     twin clip "Hidden/{} 2" PANELS=2      # code
//
// An included text is looked for in the bundle's own folder, then among those that the whole game
// shares. It may include others and name twins. Files named "….inc" stay out of the bundle. The
// client's messages name the file and line that a fault was written in.
//
// Twins of different groups combine, in the order of the groups: the lines above make five, among
// them "Hidden/Unlit/Text_Gray 2". Each is a file of the bundle, its name with ".shader" behind it.
//
// A "ShaderEXConfig.record.json" without "shaderNames" is given the names and files of all shaders
// of its bundle.
#pragma once

#include <map>
#include <string>

#include "tools/bundle_writer/bundle_writer.h"

namespace tools {

// Throws `std::runtime_error` for texts that are missing or include themselves: a line for each,
// with the file and line that asks for it.
BundleFiles resolve_shaders(const BundleFiles& files,
                            const std::map<std::string, std::string>& shared = {});

}  // namespace tools
