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

}
