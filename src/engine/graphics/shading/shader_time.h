// The seconds that shaders get as "_Time" (`property::kTime`).
//
// They begin anew after every `kShaderPeriod`, so that a float tells one frame from the next
// however long the game runs. Sines go on there as if nothing had happened when their speeds are
// whole tenths, since 710 is 113 full turns; so do cycles of whole hundredths in a second. What
// moves at other speeds for long gets its place from the client instead, as clouds do.
//
//     material:SetFloat("_LitAt", Engine.Shader.Time())    -- a script
//     float age = seconds_since(_LitAt);                   // the shader
#pragma once

namespace engine {

inline constexpr int kShaderPeriod = 7100;

double shader_time();

}  // namespace engine
