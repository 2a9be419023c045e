#pragma once
#include "minigames/kits/starter/Events.h"
#include "minigames/kits/starter/LevelEnter.h"
#include "minigames/kits/starter/Singletons.h"

// What this game takes from the starter kit.
namespace Ophrinal {
using namespace engine;
using starter::Singleton;

struct Kit {};
using EventManager = starter::EventManager<Kit, starter::Misuse::Silent>;
class TestEditEnter : public starter::LevelEnter {};

struct EventDefine {
    static constexpr int EenemyWarn_Start = 101;
    static constexpr int EenemyWarn_Over = 102;
    static constexpr int AniStart_Over = 103;
    static constexpr int AddCoin = 104;
    static constexpr int FlyDollar = 105;
    static constexpr int Fx_FlyDollar = 106;
    static constexpr int Camera_Shake = 107;
    static constexpr int Battle_Reset = 108;
    static constexpr int Battle_Back = 109;
    static constexpr int PushData = 110;
};

// Hears the game's events for as long as it lives. Whoever overrides OnDestroy calls this one.
template<class Base = Component> class Listening : public Base {
public:
    void OnDestroy() override {
        Base::OnDestroy();
        for (auto& stop : std::exchange(stop_, {})) stop();
    }

protected:
    template<class Self, class... A> void Listen(int event, void (Self::*f)(A...)) {
        Callback<void(A...)> handler(static_cast<Self*>(this), f);
        EventManager::Instance().AddListener(event, handler);
        stop_.push_back([=] { EventManager::Instance().RemoveListener(event, handler); });
    }

private:
    std::vector<std::function<void()>> stop_;
};

}
