#pragma once

namespace kits {

// The shape of the screen.
struct DeviceInfo {
    enum class DeviceType { iPad, Normal, AndroidNarrow, iPhoneX, SuperNarrow };

    static DeviceType CurrentDevice(bool log = false);
};

}
