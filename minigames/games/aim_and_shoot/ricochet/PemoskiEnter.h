#pragma once
#include "minigames/host/GameEntry.h"

// The ricochet game: a shooter has a few bullets that bounce off walls, and wins when every enemy is dead.
// Its twin, with looks and rules of its own in places, stands in the files that begin with ArdenvoMatchman.
namespace Pemoski {
using namespace engine;

// How many bullets a level gives, and how often each may bounce.
struct CSVABData {
    int LevelID = 0, BulletCount = 0, BulletReflectCount = 0;
};

// The level table. It is read once in a run of the app; the first row belongs to level 1, whatever its number says.
class CSVDataLoader : public Object {
public:
    List<CSVABData> CSVDataList;
    void LoadCSVData(Ref<TextAsset> asset);
};

class PemoskiEnter : public tq::GameEntry, public tq::Singleton<PemoskiEnter> {
public:
    bool isGameOver = false;                                   // this level has told its result

    int currentLevelID() const { return std::max(levelId, 1); }
    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Reset() override;
    void Pause() override;
    void Resume() override;
    void Finish() { End(true); }                               // the level is won
    void Fail() override { End(false); }
    void Close() override;
    std::string LevelPath(int levelId) const override;

private:
    void End(bool won);
};

}
