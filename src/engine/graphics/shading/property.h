// `Property`: a shader property, given by its name or by the stable number of that name.
//
//     static const Property kGlow = "_Glow";       // looked up once
//     material->set(kGlow, 0.5f);                  // no text is touched here
//     material->set("_Glow", 0.5f);                // the same, with a look-up
//
// A shader reads a property through a uniform of its name. The ones named here are set by the
// engine; their meaning stands beside them.
#pragma once

#include <string>
#include <string_view>

namespace engine {

class Property {
public:
    constexpr Property(int number) : number_(number) {}
    Property(std::string_view name);
    Property(const char* name) : Property(std::string_view(name)) {}
    Property(const std::string& name) : Property(std::string_view(name)) {}

    constexpr int number() const { return number_; }
    const std::string& name() const;

    // How many different names there are by now; numbers go from 0.
    static int count();

    bool operator==(const Property&) const = default;

private:
    int number_;
};

namespace property {

inline constexpr Property kMainTex = 0;         // _MainTex: a copy's source, a material's picture
inline constexpr Property kColor = 1;           // _Color
inline constexpr Property kObjectToWorld = 2;   // _ObjectToWorld, for each draw
inline constexpr Property kView = 3;            // _View: world to camera, which looks along -z
inline constexpr Property kProjection = 4;      // _Projection
inline constexpr Property kViewProjection = 5;  // _ViewProjection: world to clip space
inline constexpr Property kCameraPosition = 6;  // _CameraPosition, in the world
inline constexpr Property kClipPlanes = 7;      // _ClipPlanes: near, far, far - near, 1 / far
inline constexpr Property kScreenSize = 8;      // _ScreenSize: width, height, 1 / width, 1 / height
inline constexpr Property kTime = 9;            // _Time: seconds / 20, seconds, twice, three times
inline constexpr Property kSceneDepth = 10;     // _SceneDepth: the camera's depth texture

// The scale (x, y) and offset (z, w) of a texture's coordinates: "_MainTex" has "_MainTex_ST".
Property placement_of(Property texture);

}  // namespace property
}  // namespace engine
