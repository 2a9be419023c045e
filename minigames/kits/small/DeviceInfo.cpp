#include "minigames/kits/small/DeviceInfo.h"
#include "engine/core/describe.h"
#include "engine/core/log.h"
#include "engine/draw/screen.h"

DESCRIBE(kits::DeviceInfo::DeviceType) { VALUES(iPad, Normal, AndroidNarrow, iPhoneX, SuperNarrow) }

namespace kits {

DeviceInfo::DeviceType DeviceInfo::CurrentDevice(bool log) {
    struct Kind {
        float above, below;
        DeviceType type;
        const char* name;
    };
    constexpr Kind kinds[] = {{1.3f, 1.4f, DeviceType::iPad, "iPad"},
                              {1.7f, 1.8f, DeviceType::Normal, "iPhone6/7/8"},
                              {1.8f, 2.1f, DeviceType::AndroidNarrow, "AndroidNarrow"},
                              {2.1f, 2.2f, DeviceType::iPhoneX, "iPhoneX"},
                              {2.2f, INFINITY, DeviceType::SuperNarrow, "SuperNarrow"}};
    const float tall = float(engine::Screen::height) / float(engine::Screen::width);
    for (auto& kind : kinds) {
        if (tall <= kind.above || tall >= kind.below) continue;
        if (log) engine::LogInfo(kind.name);
        return kind.type;
    }
    return DeviceType::Normal;
}

}
