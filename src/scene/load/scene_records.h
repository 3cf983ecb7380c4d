// The shapes in which the studio's tools describe a scene's objects. The client reads and writes
// none of them. In the two that are messages, members stand in the order of their field numbers,
// from 1.
#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace client {

struct SceneModelInfo {
    std::string modelName;
    float modelPosition_x = 0, modelPosition_y = 0, modelPosition_z = 0;
    float modelRotation_w = 0, modelRotation_x = 0, modelRotation_y = 0, modelRotation_z = 0;
    float modelScale_x = 0, modelScale_y = 0, modelScale_z = 0;
    std::vector<std::string> modelDependType;
};

struct SceneModelInfoProto {
    std::string name, type;
    float px = 0, py = 0, pz = 0;
    float rw = 0, rx = 0, ry = 0, rz = 0;
    float sx = 0, sy = 0, sz = 0;
    std::string mat;
    std::int32_t lmindex = 0;                                      // of its light map,
    float loffsetx = 0, loffsety = 0, loffsetz = 0, loffsetw = 0;  // and its scale and offset there
    std::vector<SceneModelInfoProto> sceneModelInfoList;           // the children
    std::int32_t layer = 0;
};

struct SimpleVecto3 {
    double x = 0, y = 0, z = 0;
};

// A script on an object, with its values.
struct AttachedScriptInfo {
    std::string scriptName;
    std::string SceneObjectPathName = {};
    std::map<std::string, double> floatProp = {};
    std::map<std::string, std::int32_t> intProp = {};
    std::map<std::string, bool> boolProp = {};
    std::map<std::string, SimpleVecto3> vector3Prop = {};
};

struct ScenePrefabInfo {
    std::string prefabName;
    std::int32_t hashkey = 0;
    std::string prefabType;
    double prefabPosition_x = 0, prefabPosition_y = 0, prefabPosition_z = 0;
    double prefabRotation_w = 0, prefabRotation_x = 0, prefabRotation_y = 0, prefabRotation_z = 0;
    double prefabScale_x = 0, prefabScale_y = 0, prefabScale_z = 0;
    std::map<std::string, AttachedScriptInfo> attachedScript;
};

}  // namespace client
