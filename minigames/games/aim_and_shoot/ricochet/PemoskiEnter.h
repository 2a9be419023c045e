#pragma once
#include "minigames/host/GameEntry.h"

// The ricochet game: a shooter has a few bullets that bounce off walls, and wins when every enemy is dead.
// Its twin, with looks and rules of its own in places, stands in twin/.
namespace Pemoski {
using namespace engine;

// The level table. It is read once in a run of the app; the first row belongs to level 1, whatever its number says.
class CSVDataLoader : public Object, public tq::Singleton<CSVDataLoader> {
public:
    // How many bullets a level gives, and how often each may bounce.
    struct CSVABData {
        int LevelID = 0, BulletCount = 0, BulletReflectCount = 0;
    };

    List<CSVABData> CSVDataList;
    void LoadCSVData(Ref<TextAsset> asset);
};

// What the entries of both games do alike.
class RicochetEnter : public tq::GameEntry {
public:
    int currentLevelID = 1;
    bool ignorePhysic2DLayer12_14 = false;  // as the host had it; the session's end puts it back

    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;  // asks for the table only
    void Pause() override;
    void Resume() override;
    void Close() override;
    std::string LevelPath(int levelId) const;
    virtual Ref<CSVDataLoader> table() const = 0;

protected:
    virtual std::string folder() const = 0;  // of the game's content
    virtual void RemoveLevel() = 0;
    void LoadLevel();
};

class PemoskiEnter : public RicochetEnter, public tq::Singleton<PemoskiEnter> {
public:
    bool isGameOver = false;  // this level has told its result

    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Reset() override;
    void Finish();  // the level is won
    Ref<CSVDataLoader> table() const override { return CSVDataLoader::Instance(); }

private:
    std::string folder() const override { return "pemoski"; }
    void RemoveLevel() override { Destroy(gameObj); }  // at the end of the frame, or as soon as the next one is there
    void EndPlay() override;
};

}
