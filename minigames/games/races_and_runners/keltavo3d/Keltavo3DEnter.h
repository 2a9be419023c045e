#pragma once
#include "minigames/kits/small/Entries.h"
#include "minigames/kits/small/LevelRelays.h"

// Keltavo3D: one or two runners throw cards ahead of them, which cut ropes, open boxes and free a captive.
namespace Keltavo3D {
using namespace engine;

struct Keltavo3DGameData {
    int64_t gold = 0, score = 0;
};

// What the host opens. Six levels share a template: its first child is the root, the next six hold what is each level's own.
class Keltavo3DEnter : public kits::LoggingEntry, public tq::Singleton<Keltavo3DEnter> {
public:
    std::shared_ptr<Keltavo3DGameData> originData = std::make_shared<Keltavo3DGameData>();  // the game stores nothing
    bool isFinish = false;                                                                  // the crowd has reached the stage

    static inline std::string TapToStartStr = "开始游戏", RangeStr = "射程", DualShotStr = "双发", ThrowRateStr = "速度", HelpStr = "救命!";

    Keltavo3DEnter() { playsAtReset = tellsEach = true; }
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Reset() override;
    void Success() { Report(true, "Success"); }

private:
    void EndPlay() override;
    void Build(Ref<Template> levels);
};

// A level's root, through which its parts reach the entry.
class Keltavo3DLevelEnter : public kits::LevelRelay {
public:
    void Update() override;
    void Init(int levelId, const kits::ActionTable& events);
    void OnClose();
};

}
