/*
 * Judges the device's memory by the figure that `HardWareQuality` holds.
 */
#include "platform/zdevice.h"
#include "render/quality/hard_ware_quality.h"

namespace client {

bool ZDevice::Is1024M() const { return HardWareQuality::systemMemorySize <= 1024; }

}  // namespace client
