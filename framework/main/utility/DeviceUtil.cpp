#include "framework/main/utility/DeviceUtil.h"

#include "engine/core/clock.h"
#include "engine/data/codec.h"
#include "engine/data/jobs.h"
#include "engine/device/app.h"
#include "framework/main/utility/Utility.h"

#include <arpa/inet.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <netpacket/packet.h>

using namespace engine;

DESCRIBE(GameVersion) { VIEWS(ANDROID, IOS, WP) }
DESCRIBE(DeviceUtil) { VIEWS(NetAvailable, GetSystemLanguage, UUID, DeviceModel, SystemVersion, IsWifi, DeviceType, IpAddress, MacAddress) }
DESCRIBE(PointIsOverUI) {
    VIEWS(Instance)
    OVERLOAD(IsPointerOverUIObject, bool(int))
    OVERLOAD(IsPointerOverUIObject, bool(Vector2))
    OVERLOAD(IsPointerOverUIObject, bool(Ref<Canvas>, Vector2))
    METHODS(IsOverUI, IsOverUICanvas)
}
DESCRIBE(LoadPrevewer, Component) {}
DESCRIBE(HardwareInfo, Component) {}

bool DeviceUtil::NetAvailable() { return Device::reachability() != Reachability::None; }
bool DeviceUtil::IsWifi() { return Device::reachability() == Reachability::LocalArea; }
std::string DeviceUtil::GetSystemLanguage() { return EnumName(Device::language()); }
std::string DeviceUtil::UUID() { return Device::id(); }
std::string DeviceUtil::DeviceModel() { return Device::model(); }
std::string DeviceUtil::SystemVersion() { return Device::osText(); }

template<class F> static void EachInterface(F f) {
    ifaddrs* all = nullptr;
    if (getifaddrs(&all) != 0) return;
    for (auto* one = all; one; one = one->ifa_next)
        if (one->ifa_addr) f(*one);
    freeifaddrs(all);
}

std::string DeviceUtil::IpAddress() {
    std::string last;
    EachInterface([&](const ifaddrs& one) {
        if (one.ifa_addr->sa_family != AF_INET) return;
        char text[INET_ADDRSTRLEN] = "";
        inet_ntop(AF_INET, &reinterpret_cast<const sockaddr_in*>(one.ifa_addr)->sin_addr, text, sizeof text);
        last = text;
    });
    return last;
}

std::string DeviceUtil::MacAddress() {
    std::string last;
    EachInterface([&](const ifaddrs& one) {
        if (one.ifa_addr->sa_family != AF_PACKET) return;
        auto& link = *reinterpret_cast<const sockaddr_ll*>(one.ifa_addr);
        last = Hex({reinterpret_cast<const char*>(link.sll_addr), link.sll_halen}, true);
        auto type = one.ifa_flags & IFF_LOOPBACK ? "Loopback" : "Ethernet";
        for (auto& line : {std::string("Name = ") + one.ifa_name, std::string("Des = ") + one.ifa_name, std::string("Type = ") + type,
                           "Mac地址 = " + last, std::string(48, '-')})
            LogInfo(line);
    });
    return last;
}

std::shared_ptr<PointIsOverUI> PointIsOverUI::Instance() {
    static const auto instance = std::make_shared<PointIsOverUI>();
    return instance;
}

bool PointIsOverUI::IsPointerOverUIObject(Ref<Canvas> canvas, Vector2 screenPosition) {
    if (!canvas) return bool(InFrontAt(screenPosition));
    PointerEvent event;
    event.position = screenPosition;
    List<RaycastResult> results;
    if (auto raycaster = canvas->GetComponent<UiRaycaster>()) raycaster->Raycast(event, results);
    return !results.empty();
}

// The event system hasn't heard of a finger that has just come down.
bool PointIsOverUI::IsOverUICanvas(Ref<Canvas> canvas) {
    if (Input::touchCount() == 0 || Input::GetTouch(0).phase != TouchPhase::Began) return engine::IsPointerOverUI();
    bool over = Instance()->IsPointerOverUIObject(canvas, Input::GetTouch(0).position);
    LogError(over ? "Touch True" : "Touch False");
    return over;
}

Routine LoadPrevewer::Choose() {
    auto scope = std::make_shared<std::atomic<int>>(-1);  // the worker may outlive this
    Jobs::Run([scope] {
        int found = 1;
        Guarded("GetAreaScope", [&] { found = Dravo::Script::Utility::GetAreaScope(); });
        *scope = found;
    });
    for (double start = Time::realTime(); *scope < 0 && Time::realTime() - start < 110.2;) co_await NextFrame();
    int index = std::clamp(scope->load(), 0, 1);
    for (int i = 0; i < transform->childCount(); ++i) transform->child(i)->object->SetActive(i == index);
}
