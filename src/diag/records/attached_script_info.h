// `AttachedScriptInfo`: a script on a scene object with the values set there, as the editor's
// tools hand it around.
#pragma once

#include <map>
#include <string>
#include <utility>

namespace client {

struct SimpleVecto3 {
    double x = 0, y = 0, z = 0;
};

struct AttachedScriptInfo {
    explicit AttachedScriptInfo(std::string name) : scriptName(std::move(name)) {}

    std::string scriptName;
    std::string SceneObjectPathName;
    std::map<std::string, double> floatProp;
    std::map<std::string, int> intProp;
    std::map<std::string, bool> boolProp;
    std::map<std::string, SimpleVecto3> vector3Prop;
};

}  // namespace client
