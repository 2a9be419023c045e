#pragma once
#include "minigames/kits/small/Entries.h"
#include "minigames/kits/starter/LevelEnter.h"

// Ithravel3D: a laser melts what hangs and stands about, so that it falls on the enemies and not on the hostages.
namespace Ithravel3D {
using namespace engine;

// What the host opens. It builds a level from seven templates.
class Ithravel3DEnter : public kits::LoggingEntry, public tq::Singleton<Ithravel3DEnter> {
public:
    static inline float bgmVolume = 1, SEVolume = 1;
    Callback<void(bool)> OnGameOver;
    int ABCount = 0;       // templates that have arrived
    bool isReset = false;  // it is loading for a Reset

    int currentLevelId() const { return levelId; }
    bool LoadScene01() const { return levelId < 23; }  // which environment it has
    bool LoadScene02() const { return !LoadScene01() && !LoadScene03(); }
    bool LoadScene03() const { return levelId >= 44; }
    int environment() const { return LoadScene01() ? 0 : LoadScene02() ? 1 : 2; }
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Reset() override;
    void Succes() { Report(true, "Succes"); }
    void GameOver(bool success);
    bool IsGameOver() const { return finished(); }
    void LoadScene(const std::string& _filePath, std::function<void()> callBack);  // below the root
    void LoadCharmgr();

protected:
    void EndPlay() override;

private:
    void LoadAllScene();
    void LoadLevelParts();
    void CheckStart();
};

// On each of the three templates that hold a part of every level: bodies, props and characters.
class Ithravel3DLevelManager : public Component {
public:
    bool isMelt64 = false, isDaoju = false;  // it holds the bodies; the props

    void Awake() override;
    void OnEnable() override;
    bool HasLevel() const;
    void JiHuo();  // switches the level's part on
};

class Ithravel3DLevelEnter : public starter::LevelEnter {};

}
