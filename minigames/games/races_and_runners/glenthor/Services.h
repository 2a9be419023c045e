#pragma once
#include "engine/core/clock.h"
#include "minigames/host/components/Music.h"
#include "minigames/kits/small/Delays.h"
#include "minigames/kits/small/DeviceInfo.h"
#include "minigames/kits/small/Instances.h"
#include "minigames/kits/starter/Singletons.h"

namespace Glenthor {
using namespace engine;

// The only one of its kind in a level. A second one takes its object away.
template<class T> class MonoSingleton : public starter::ComponentSingleton<T> {
public:
    static bool IsInitialized() { return bool(MonoSingleton::Instance()); }
    void Awake() override {
        if (this->Present()) return Destroy(this->object);
        starter::ComponentSingleton<T>::Awake();
    }
};

// Calls that end with the component's object.
struct M_Kit {
    static constexpr auto NewDelay = &kits::LTimer::CreateTimer;
};

// Compares with seconds: timer >= 0.5f.
struct Timer {
    float startTime = Time::gameTime();

    void Reset() { startTime = Time::gameTime(); }
    float Elapsed() const { return Time::gameTime() - startTime; }
    auto operator<=>(float seconds) const { return Elapsed() <=> seconds; }
};

struct DeviceInfo {
    using DeviceType = kits::DeviceInfo::DeviceType;
    static DeviceType CurrentDevice() { return kits::DeviceInfo::CurrentDevice(true); }
};

// What parts of the game tell each other.
struct EventCenter {
    static inline Event<float> GetStickAction;          // a pole was picked up, so long
    static inline Event<float> CurrentLengthBroadcast;  // the runner's pole is so long now
    static inline Event<float> SpeedUpAction;           // he runs faster for so many seconds

    static void GetStick(float length) { GetStickAction(length); }
    static void CurrentLengthBroadcastAction(float length) { CurrentLengthBroadcast(length); }
    static void SpeedUp(float seconds) { SpeedUpAction(seconds); }
};

// The level's music and effects.
class MyMusicController : public kits::WithInstance<MyMusicController, tq::MiniGameBase::MusicController> {
public:
    void PlaySound(const std::string& name, bool play, bool loop);
    void StopAllSound();

protected:
    Ref<AudioSource> MusicSource() override;
};
inline void PlaySound(const std::string& name, bool loop = false) { MyMusicController::Instance->PlaySound(name, true, loop); }
inline void StopSound(const std::string& name) { MyMusicController::Instance->PlaySound(name, false, false); }

}
