#pragma once
#include "minigames/games/board_and_chase/chase/ChaseEntry.h"
#include "minigames/games/board_and_chase/chase/Police.h"

// The larger chase: several grandmas and boxes, traffic lights, a tutorial and two skins.
namespace RoTrovadin {
using namespace engine;
using Chase::AIController, Chase::BaseController, Chase::Member, Chase::SingletonMono;

// A record for the host's store, which this game never fills.
struct GameDataDemo {
    int64_t gold = 0, score = 0;
};

// Loads the root and a part of ten levels, and wakes one of them.
class Entry : public Chase::ChaseEntry {
public:
    GameDataDemo originData;

    void Success() override { Report(true, "Success"); }
    virtual int ShownLevel() const { return levelId; }
    virtual float MusicVolume() const = 0;
    virtual float SoundVolume() const = 0;

protected:
    explicit Entry(const char* assets);
    void LoadLevel() override;
};

// Each copy has volumes of its own.
template<class Self> class EntryOf : public Entry, public tq::Singleton<Self> {
public:
    static inline float bgmVolume = 1, effectVolume = 1;

    float MusicVolume() const override { return bgmVolume; }
    float SoundVolume() const override { return effectVolume; }

protected:
    using Entry::Entry;
};

// The entry of the plain game.
class RoTrovadinEnter : public EntryOf<RoTrovadinEnter> {
public:
    RoTrovadinEnter() : EntryOf("rotrovadin") {}
};

// The level's root: its way to the entry, for the results and the buttons.
class LevelEnter : public SingletonMono {
public:
    Ref<Entry> entry;
    kits::ActionTable events;
    Ref<TextAsset> ta;    // the language table
    Ref<AudioSource> ad;  // the music

    void Init(Ref<Entry> owner);
    void Update() override;
    bool isGameOver() const;
    void OnWin();
    void OnFail();
    void OnReset();
    void OnClickRestBtn() { kits::RunAction(events, "Reset"); }
    void OnClose() { kits::RunAction(events, "Close"); }
};

// Tells the pieces of the result.
class GameManager : public SingletonMono {
public:
    Ref<SceneObject> FX_Success;
    Ref<LevelEnter> levelEnter;  // when content names none: the root's
    Ref<engine::Canvas> Canvas;
    Event<> failCallBack, successCallBack;

    void Start() override { levelEnter = levelEnter ? levelEnter : Instance<LevelEnter>(); }
    void GameOver(bool success);
};

// Which level this is, and how it is dressed.
class LevelController : public SingletonMono {
public:
    int CurrentLevelNum = 0, TotleLevelNum = 0;
    List<int> levelSprite;  // the skin of each level

    int skin() const { return levelSprite[CurrentLevelNum - 1]; }
};

}

namespace pexrotrovadinnew {

// The copy, whose caption shows the number that the host gives it.
class RoTrovadinEnter : public RoTrovadin::EntryOf<RoTrovadinEnter> {
public:
    int showLevel = 0;

    RoTrovadinEnter() : EntryOf("pexrotrovadinnew") {}
    int ShownLevel() const override { return showLevel; }
};

}
