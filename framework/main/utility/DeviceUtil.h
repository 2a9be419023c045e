#pragma once
#include "engine/ui/pointer.h"

struct GameVersion {
    static std::string ANDROID() { return "1.0.0"; }
    static std::string IOS() { return "1.0"; }
    static std::string WP() { return "1.0.0.0"; }
};

struct DeviceUtil {
    static bool NetAvailable();
    static std::string GetSystemLanguage();
    static std::string UUID();
    static std::string DeviceModel();
    static std::string SystemVersion();
    static bool IsWifi();
    static std::string DeviceType() { return "Android"; }
    static std::string IpAddress();  // of the last network that has one
    static std::string MacAddress();
};

// Whether a finger is over the UI.
class PointIsOverUI {
public:
    static std::shared_ptr<PointIsOverUI> Instance();
    bool IsPointerOverUIObject(int fingerID) { return engine::IsPointerOverUI(fingerID); }
    bool IsPointerOverUIObject(engine::Vector2 screenPosition) { return IsPointerOverUIObject(nullptr, screenPosition); }
    bool IsPointerOverUIObject(engine::Ref<engine::Canvas> canvas, engine::Vector2 screenPosition);  // none: any
    static bool IsOverUI() { return IsOverUICanvas(nullptr); }
    static bool IsOverUICanvas(engine::Ref<engine::Canvas> canvas);
};

// Shows one of two children, by the region of the network that the device is in.
class LoadPrevewer : public engine::Component {
public:
    void Start() override { StartRoutine(Choose()); }

private:
    engine::Routine Choose();
};

class HardwareInfo : public engine::Component {};
