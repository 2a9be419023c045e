#pragma once
#include "minigames/host/GameEntry.h"
#include "minigames/kits/small/NamedActions.h"

// A hero throws his weapon, teleports to it in slow motion and throws again, until every enemy or the boss is dead.
// Three games have these rules and classes, each with levels and a country of its own.
namespace Yorbinth {
using namespace engine;

// How the three differ.
struct Edition {
    const char* folder;   // of its content
    bool original;        // each level has its weapon and the hero's hat; in the other two he has one weapon, and swings it
    bool tutorialIsLast;  // in the list of levels; else it is the 49th
    Vector3 weaponPlace;  // at the start
    float offSetY;        // from the weapon to the feet of the hero who holds it
};

struct GameDataDemo {
    std::int64_t gold = 0, score = 0;
};

class Entry : public tq::GameEntry {
public:
    struct Settings {  // of an edition's class, for the host to change
        float bgmVolume = 1, soundVolume = 1;
        bool gamePlay = false;  // an air box kills the enemies that it touches; nothing sets it
        std::string tips1 = "滑动屏幕丢出武器", tips2 = "点击屏幕小人瞬移到武器", tips3 = "丢出武器击败敌人";
    };
    static Settings* settings;  // of the edition that plays

    bool canReset = false;    // the level has run for a second
    GameDataDemo originData;  // the game stores nothing

    void Open(int levelId, tq::Loader loader, tq::Messager messager) override;
    void Reset() override;
    void Success();

protected:
    void EndPlay() override;
    Entry(const Edition& edition, Settings& own) : edition_(edition), own_(own) { tellsEach = losesOnce = true; }

private:
    void Build(Ref<Template> levelBase);
    const Edition edition_;
    Settings& own_;
};

class YorbinthEnter : public Entry, public tq::Singleton<YorbinthEnter> {
public:
    static inline Settings own;
    YorbinthEnter() : Entry({"yorbinth", true, false, {0, 0.8f, -0.2f}, -0.7f}, own) {}
};

// On the root of the level base.
class LevelEnter : public Component {
public:
    void Init(int levelId, const kits::ActionTable& btnNames);
};

// A list of levels for whoever wants one. The game has its own in GameManager.
class ListOfLevel : public Component {
public:
    List<Ref<Template>> list;
};

// Gives a scene the game's physics by itself.
class PhyLayerCtrl : public Component {
public:
    Vector3 orgGravity;

    static void Apply();  // light things, and which layers pass through each other
    void Awake() override;
    void OnDestroy() override;
};

}

namespace PexYorbinth {

class YorbinthEnter : public Yorbinth::Entry, public tq::Singleton<YorbinthEnter> {
public:
    static inline Settings own;
    YorbinthEnter() : Entry({"pexyorbinth", false, false, {0, 0.4f, -0.3f}, -0.33f}, own) {}
};

}

namespace pexyorbinthnew {

class YorbinthEnter : public Yorbinth::Entry, public tq::Singleton<YorbinthEnter> {
public:
    static inline Settings own;
    YorbinthEnter() : Entry({"pexyorbinthnew", false, true, {0, 0.4f, -0.3f}, -0.33f}, own) {}
};

}
