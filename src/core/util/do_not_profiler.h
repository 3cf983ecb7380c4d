// `DoNotProfiler`: marks members that tools which add measurements to the code leave alone.
//
//     DoNotProfiler void BeginSample(std::string_view name);
#pragma once

#define DoNotProfiler
